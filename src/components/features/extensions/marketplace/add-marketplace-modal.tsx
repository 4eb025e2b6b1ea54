import type { Marketplace } from "@velquin/agent-server-client";
import { type FormEvent, useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useAddMarketplace } from "#/hooks/marketplaces/use-marketplace-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { readMarketplaceForm } from "./read-marketplace-form.ts";

type AddMarketplaceModalProps = {
  onClose: () => void;
  onAdded: (marketplace: Marketplace) => void;
};

/** Asks for a repository or a folder from which things can be installed. */
export function AddMarketplaceModal({ onClose, onAdded }: AddMarketplaceModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const formId = useId();
  const helpId = useId();
  const sourceRef = useRef<HTMLInputElement>(null);
  const [fields, setFields] = useState({ source: "", name: "", ref: "", tokenSecret: "" });
  const [trusted, setTrusted] = useState(false);
  const { mutate: add, isPending } = useAddMarketplace();
  const canAdd = fields.source.trim() !== "" && !isPending;

  function submit(event: FormEvent) {
    event.preventDefault();
    if (canAdd) add({ ...readMarketplaceForm(fields), trusted }, { onSuccess: onAdded });
  }

  const fieldProps = (name: keyof typeof fields) => ({
    autoComplete: "off",
    value: fields[name],
    onChange: (value: string) => setFields((current) => ({ ...current, [name]: value })),
  });

  return (
    <SettingsDialog
      isOpen
      testId="add-marketplace-modal"
      title={t(I18nKey.MARKETPLACES$ADD_MODAL_TITLE)}
      onClose={onClose}
      closeOnBackdropClick={false}
      initialFocusRef={sourceRef}
      footer={
        <>
          <BrandButton
            type="button"
            variant="secondary"
            testId="add-marketplace-modal-dismiss"
            onClick={onClose}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            type="submit"
            form={formId}
            variant="primary"
            testId="add-marketplace-submit"
            isDisabled={!canAdd}
            aria-busy={isPending}
          >
            {t(isPending ? I18nKey.MARKETPLACES$ADDING : I18nKey.MARKETPLACES$ADD_BUTTON)}
          </BrandButton>
        </>
      }
    >
      <form id={formId} noValidate onSubmit={submit} className="flex flex-col gap-5">
        <p className="text-modal-description text-sm">{t(I18nKey.MARKETPLACES$ADD_MODAL_INTRO)}</p>
        <SettingsInput
          {...fieldProps("source")}
          ref={sourceRef}
          required
          showRequiredTag
          testId="add-marketplace-source-input"
          label={t(I18nKey.MARKETPLACES$SOURCE_LABEL)}
          placeholder={t(I18nKey.MARKETPLACES$SOURCE_PLACEHOLDER)}
        />
        <SettingsInput
          {...fieldProps("name")}
          showOptionalTag
          testId="add-marketplace-name-input"
          label={t(I18nKey.MARKETPLACES$NAME_LABEL)}
          placeholder={t(I18nKey.MARKETPLACES$NAME_PLACEHOLDER)}
        />
        <SettingsInput
          {...fieldProps("ref")}
          showOptionalTag
          testId="add-marketplace-ref-input"
          label={t(I18nKey.MARKETPLACES$REF_LABEL)}
        />
        <SettingsInput
          {...fieldProps("tokenSecret")}
          showOptionalTag
          testId="add-marketplace-token-input"
          label={t(I18nKey.MARKETPLACES$TOKEN_LABEL)}
          placeholder={t(I18nKey.MARKETPLACES$TOKEN_PLACEHOLDER)}
        />
        <div className="flex flex-col gap-2">
          <SettingsSwitch
            togglePosition="right"
            isToggled={trusted}
            onToggle={setTrusted}
            ariaDescribedBy={helpId}
          >
            {t(I18nKey.MARKETPLACES$TRUSTED_LABEL)}
          </SettingsSwitch>
          <p id={helpId} className="text-muted text-xs">
            {t(I18nKey.MARKETPLACES$TRUSTED_HELP)}
          </p>
        </div>
      </form>
    </SettingsDialog>
  );
}
