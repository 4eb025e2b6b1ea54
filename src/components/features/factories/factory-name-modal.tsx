/*
 * Asks for a name in a dialog with a single text field and hands the trimmed result to `onSubmit`.
 * The typed text lives here, while the caller owns the request: it reports a running one through
 * `isBusy` and decides when the dialog goes away. The submit button sits in the footer, outside
 * the form, and is tied to it by the form's id.
 */
import { useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type FactoryNameModalProps = {
  title: string;
  submitLabel: string;
  initialName?: string;
  isBusy: boolean;
  onSubmit: (name: string) => void;
  onCancel: () => void;
};

/** Asks for the name of a factory. */
export function FactoryNameModal({
  title,
  submitLabel,
  initialName = "",
  isBusy,
  onSubmit,
  onCancel,
}: FactoryNameModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // `initialName` counts on the first render only; a later change of the prop doesn't reach the
  // field.
  const [text, setText] = useState(initialName);
  // "  Mail  " is submitted as "Mail", and a text of nothing but blanks counts as empty.
  const name = text.trim();
  const canSubmit = name !== "" && !isBusy;
  const formId = useId();
  const fieldRef = useRef<HTMLInputElement>(null);
  return (
    <SettingsDialog
      isOpen
      testId="factory-name-dialog"
      title={title}
      width="sm"
      initialFocusRef={fieldRef}
      onClose={onCancel}
      footer={
        <>
          <BrandButton type="button" variant="secondary" onClick={onCancel}>
            {t(I18nKey.AUTOMATIONS$CANCEL)}
          </BrandButton>
          <BrandButton type="submit" form={formId} variant="primary" isDisabled={!canSubmit}>
            {submitLabel}
          </BrandButton>
        </>
      }
    >
      <ModalCloseButton onClose={onCancel} />
      <form
        id={formId}
        onSubmit={(event) => {
          event.preventDefault();
          // The condition that disables the button is checked here too, so that a submit event
          // raised in another way sends neither an empty name nor a second request.
          if (canSubmit) onSubmit(name);
        }}
      >
        <SettingsInput
          ref={fieldRef}
          type="text"
          dir="auto"
          maxLength={200}
          label={t(I18nKey.FACTORIES$NAME_LABEL)}
          value={text}
          onChange={setText}
        />
      </form>
    </SettingsDialog>
  );
}
