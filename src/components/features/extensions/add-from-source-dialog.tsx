/*
 * Renders a dialog with a form for a source and, as the caller chooses, further details such as a
 * ref or a token. On submit the typed values go through readSource, and the caller gets both its
 * result and the values themselves. The dialog neither does the work nor closes itself afterwards:
 * it shows isPending and stays until the caller takes it away.
 */
import { type FormEvent, type ReactNode, useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { BaseModalDescription } from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { readSource } from "./read-source.ts";

/**
 * Both the starting state and the list of fields that the dialog knows. One that the caller
 * doesn't show keeps its empty text, so onSubmit gets all five keys either way.
 */
const EMPTY = { source: "", name: "", ref: "", "repo-path": "", token: "" };

/**
 * Taken from EMPTY, so that a field added there is allowed in fields without a second list to keep
 * in step.
 */
type FieldName = keyof typeof EMPTY;

type FieldTexts = { label: I18nKey; placeholder?: I18nKey };

type AddFromSourceDialogProps = {
  /** Begins the test ids. */
  testId: string;
  /**
   * When left out, it is made from testId: "add-x" gives "add-x-modal-dismiss".
   */
  dismissTestId?: string;
  title: I18nKey;
  intro: I18nKey;
  /** In the order in which they are shown. All but the source may stay empty. */
  fields: Partial<Record<FieldName, FieldTexts>>;
  /** Follows the fields. */
  children?: ReactNode;
  dismissText?: I18nKey;
  submitText?: I18nKey;
  pendingText?: I18nKey;
  isPending: boolean;
  /**
   * The second argument holds the values as typed, with any spaces around them.
   */
  onSubmit: (source: ReturnType<typeof readSource>, fields: typeof EMPTY) => void;
  onClose: () => void;
};

/** Asks for the repository or the folder from which something new is to come. */
export function AddFromSourceDialog({
  testId,
  dismissTestId = `${testId}-modal-dismiss`,
  title,
  intro,
  fields,
  children,
  dismissText = I18nKey.BUTTON$CLOSE,
  submitText = I18nKey.SETTINGS$PLUGINS_INSTALL,
  pendingText = I18nKey.SETTINGS$PLUGINS_INSTALLING,
  isPending,
  onSubmit,
  onClose,
}: AddFromSourceDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The submit button stands in the dialog's footer, outside the form, and belongs to it only
  // through this id. useId keeps it distinct from the ids of other forms on the page.
  const formId = useId();
  const [values, setValues] = useState(EMPTY);
  // Spaces alone don't make a source, and while one request is pending no other can begin.
  const canSubmit = values.source.trim() !== "" && !isPending;

  function submit(event: FormEvent) {
    event.preventDefault();
    // Checked here as well as on the button, because noValidate turns off the browser's own check
    // of the required source.
    if (canSubmit) onSubmit(readSource(values), values);
  }

  return (
    <SettingsDialog
      isOpen
      testId={`${testId}-modal`}
      title={t(title)}
      onClose={onClose}
      // What the user has typed isn't lost by a press beside the dialog.
      closeOnBackdropClick={Object.values(values).every((value) => value === "")}
      footer={
        <>
          <BrandButton type="button" variant="secondary" testId={dismissTestId} onClick={onClose}>
            {t(dismissText)}
          </BrandButton>
          <BrandButton
            type="submit"
            form={formId}
            variant="primary"
            testId={`${testId}-submit`}
            isDisabled={!canSubmit}
            aria-busy={isPending}
          >
            {t(isPending ? pendingText : submitText)}
          </BrandButton>
        </>
      }
    >
      <BaseModalDescription description={t(intro)} />
      <form id={formId} noValidate onSubmit={submit} className="flex flex-col gap-5">
        {(Object.entries(fields) as [FieldName, FieldTexts][]).map(
          ([name, { label, placeholder }]) => (
            <SettingsInput
              key={name}
              testId={`${testId}-${name}-input`}
              label={t(label)}
              placeholder={placeholder && t(placeholder)}
              value={values[name]}
              onChange={(value) => setValues((current) => ({ ...current, [name]: value }))}
              required={name === "source"}
              showRequiredTag={name === "source"}
              showOptionalTag={name !== "source"}
              autoComplete="off"
            />
          ),
        )}
        {children}
      </form>
      {/* After the fields, which so have the keyboard first. */}
      <ModalCloseButton testId={`${testId}-modal-close`} onClose={onClose} />
    </SettingsDialog>
  );
}
