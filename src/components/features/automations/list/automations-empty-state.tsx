/*
 * Fills the page when there are neither automations nor drafts and no factory is shown. It
 * explains how to begin, links to the docs, offers a button that calls onCreate, and puts a rail
 * of recommended automations below. It holds no state: what happens on a click is up to the
 * caller.
 */
import { Zap } from "lucide-react";
import { useTranslation } from "react-i18next";
import { RecommendedAutomations } from "#/components/blocks/automation-templates/later-launcher.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { RichText } from "#/components/shared/rich-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getAutomationDocsUrl } from "#/manifests/automation-interface.ts";

/** Tells whoever has no automations yet how to get one. */
export function AutomationsEmptyState({ onCreate }: { onCreate: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // RichText gets its elements under the names example, cmd and punct, which belong to the
  // translated text, so they can't be renamed here alone. The explicit spaces are needed because
  // JSX drops the line breaks between text and elements. The recommendations stand outside the
  // centred block and so keep their own layout.
  return (
    <>
      <div
        data-testid="automations-empty"
        className="flex flex-col items-center gap-3 px-4 py-12 text-center text-sm"
      >
        <Zap className="text-muted size-8" aria-hidden />
        <h2 className="text-contrast text-base font-medium">{t(I18nKey.AUTOMATIONS$EMPTY)}</h2>
        <p className="text-muted max-w-prose leading-6 text-pretty">
          <RichText
            i18nKey={I18nKey.AUTOMATIONS$EMPTY_OPTION_CONVERSATION_DESC}
            components={{
              example: <span className="whitespace-nowrap" />,
              cmd: (
                <code className="bg-surface-raised text-contrast rounded px-1.5 py-0.5 font-mono text-xs" />
              ),
              punct: <span />,
            }}
          />{" "}
          {t(I18nKey.AUTOMATIONS$CREATE_INSTRUCTIONS_GUIDANCE)}{" "}
          <a
            href={getAutomationDocsUrl()}
            target="_blank"
            rel="noreferrer noopener"
            className="text-contrast underline underline-offset-2"
          >
            {t(I18nKey.AUTOMATIONS$EMPTY_LEARN_MORE)}
          </a>
        </p>
        <BrandButton type="button" variant="primary" onClick={onCreate}>
          {t(I18nKey.AUTOMATIONS$CREATE_AUTOMATION_BUTTON)}
        </BrandButton>
      </div>
      <RecommendedAutomations variant="rail" className="mb-0" />
    </>
  );
}
