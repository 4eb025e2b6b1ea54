/*
 * Shows a dialog that explains how to add skills: an example command to copy, numbered steps, the
 * accepted URL formats, where skills are stored, private repositories and a link to the
 * documentation. It is text apart from the copy button and installs nothing itself. The texts come
 * from translations, and `RichText` puts the shared code styling on the marked parts. The dialog
 * has no open state of its own, so the owner shows it by rendering it and removes it when
 * `onClose` is called.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { CopyToClipboardButton } from "#/components/shared/buttons/copy-to-clipboard-button.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { RichText } from "#/components/shared/rich-text.tsx";
import { DOCUMENTATION_URL } from "#/constants/product-url.ts";
import { useCopyToClipboard } from "#/hooks/page/use-copy-to-clipboard.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ADD_SKILL_EXAMPLE_COMMAND } from "./add-skill-example.ts";

/**
 * One element serves as the pattern for the marked passages. The fixed direction keeps commands
 * and paths readable from left to right, also inside a text that runs from right to left.
 */
const code = <code dir="ltr" className="bg-surface-raised text-foreground rounded px-1.5 py-0.5" />;
/**
 * The names have to match the tags used in the translated texts. The three look alike here, but a
 * translation can still say which kind of thing it marks.
 */
const CODE_TAGS = { cmd: code, path: code, env: code };

/**
 * The order here is the order of the numbered list. Each entry also serves as the React key of its
 * list item, so none may occur twice.
 */
const STEPS = [
  I18nKey.SETTINGS$SKILLS_ADD_MODAL_STEP_1,
  I18nKey.SETTINGS$SKILLS_ADD_MODAL_STEP_2,
  I18nKey.SETTINGS$SKILLS_ADD_MODAL_STEP_3,
  I18nKey.SETTINGS$SKILLS_ADD_MODAL_STEP_4,
  I18nKey.SETTINGS$SKILLS_ADD_MODAL_STEP_5,
];

/**
 * The command is laid out in a `pre` that may wrap anywhere, so a long address does not widen the
 * dialog.
 */
function Example() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // What is copied and what is displayed come from the same constant, so they can't drift apart.
  // While `isCopied` is true, the button shows the copied state and takes no further press.
  const { isCopied, copy } = useCopyToClipboard(ADD_SKILL_EXAMPLE_COMMAND);
  return (
    <div className="flex flex-col gap-1">
      <p className="text-xs">{t(I18nKey.SETTINGS$SKILLS_ADD_MODAL_EXAMPLE_LABEL)}</p>
      <div className="bg-surface-deep flex items-start gap-2 rounded-md p-3">
        <pre
          dir="ltr"
          data-testid="add-skill-modal-example"
          className="text-foreground min-w-0 flex-1 font-mono text-xs wrap-anywhere whitespace-pre-wrap"
        >
          {ADD_SKILL_EXAMPLE_COMMAND}
        </pre>
        <CopyToClipboardButton
          mode={isCopied ? "copied" : "copy"}
          isDisabled={isCopied}
          testId="add-skill-modal-example-copy"
          onClick={() => void copy()}
        />
      </div>
    </div>
  );
}

/**
 * Takes the key of the title instead of its text and translates it here, so callers pass only the
 * key and the body.
 */
function Section({ titleKey, children }: { titleKey: I18nKey; children: ReactNode }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <section className="flex flex-col gap-2">
      <h3 className="text-contrast font-medium">{t(titleKey)}</h3>
      {children}
    </section>
  );
}

/** Tells how an agent gets skills that it doesn't have yet. */
export function AddSkillModal({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // `isOpen` is constant because being rendered already means being open. The footer button, the
  // close button and the dialog itself share one `onClose`, so the owner need not tell apart how
  // the user left.
  return (
    <SettingsDialog
      isOpen
      testId="add-skill-modal"
      title={t(I18nKey.SETTINGS$SKILLS_ADD_MODAL_TITLE)}
      onClose={onClose}
      footer={
        <BrandButton
          type="button"
          variant="secondary"
          testId="add-skill-modal-dismiss"
          onClick={onClose}
        >
          {t(I18nKey.BUTTON$CLOSE)}
        </BrandButton>
      }
    >
      <div className="text-modal-description flex flex-col gap-5 text-sm">
        <p>{t(I18nKey.SETTINGS$SKILLS_ADD_MODAL_INTRO)}</p>
        <Section titleKey={I18nKey.SETTINGS$SKILLS_ADD_MODAL_CHAT_TITLE}>
          <p>
            <RichText
              i18nKey={I18nKey.SETTINGS$SKILLS_ADD_MODAL_CHAT_BODY}
              components={CODE_TAGS}
            />
          </p>
          <Example />
          <ol className="list-decimal ps-5">
            {STEPS.map((step) => (
              <li key={step}>
                <RichText i18nKey={step} components={CODE_TAGS} />
              </li>
            ))}
          </ol>
        </Section>
        <Section titleKey={I18nKey.SETTINGS$SKILLS_ADD_MODAL_URL_FORMATS_TITLE}>
          <p>{t(I18nKey.SETTINGS$SKILLS_ADD_MODAL_URL_FORMATS)}</p>
        </Section>
        <Section titleKey={I18nKey.SETTINGS$SKILLS_ADD_MODAL_STORAGE_TITLE}>
          <p>
            <RichText
              i18nKey={I18nKey.SETTINGS$SKILLS_ADD_MODAL_STORAGE_BODY}
              components={CODE_TAGS}
            />
          </p>
        </Section>
        <p>
          <RichText
            i18nKey={I18nKey.SETTINGS$SKILLS_ADD_MODAL_PRIVATE_REPOS}
            components={CODE_TAGS}
          />
        </p>
        <a
          href={`${DOCUMENTATION_URL}/skills/adding`}
          target="_blank"
          rel="noopener noreferrer"
          data-testid="add-skill-modal-docs-link"
          className="text-contrast w-fit underline underline-offset-2"
        >
          {t(I18nKey.SETTINGS$SKILLS_ADD_MODAL_VIEW_DOCS)}
        </a>
      </div>
      <ModalCloseButton testId="add-skill-modal-close" onClose={onClose} />
    </SettingsDialog>
  );
}
