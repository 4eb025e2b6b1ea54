/*
 * Asks for the details of a new marketplace and adds it. AddFromSourceDialog collects source,
 * name, ref and token; this component supplies the labels, keeps the trust switch, and turns the
 * fields into the request. While the request runs, `isPending` is passed back to the dialog. The
 * two ways out are separate: `onClose` for dismissing and `onAdded` for success.
 */
import type { Marketplace } from "@velquin/agent-server-client";
import { useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { useAddMarketplace } from "#/hooks/marketplaces/use-marketplace-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AddFromSourceDialog } from "../add-from-source-dialog.tsx";

type AddMarketplaceModalProps = {
  onClose: () => void;
  /**
   * Gets the marketplace that the request returned. `onClose` is not called here after success, so
   * the parent has to take the dialog down in this callback.
   */
  onAdded: (marketplace: Marketplace) => void;
};

/** Asks for a repository or a folder from which things can be installed. */
export function AddMarketplaceModal({ onClose, onAdded }: AddMarketplaceModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ties the help text to the switch for screen readers; `useId` keeps it unique on the page.
  const helpId = useId();
  // Off at first, so trust is given only by a deliberate act of the user.
  const [trusted, setTrusted] = useState(false);
  const { mutate: add, isPending } = useAddMarketplace();
  return (
    <AddFromSourceDialog
      testId="add-marketplace"
      title={I18nKey.MARKETPLACES$ADD_MODAL_TITLE}
      intro={I18nKey.MARKETPLACES$ADD_MODAL_INTRO}
      fields={{
        source: {
          label: I18nKey.MARKETPLACES$SOURCE_LABEL,
          placeholder: I18nKey.MARKETPLACES$SOURCE_PLACEHOLDER,
        },
        name: {
          label: I18nKey.MARKETPLACES$NAME_LABEL,
          placeholder: I18nKey.MARKETPLACES$NAME_PLACEHOLDER,
        },
        ref: { label: I18nKey.MARKETPLACES$REF_LABEL },
        token: {
          label: I18nKey.MARKETPLACES$TOKEN_LABEL,
          placeholder: I18nKey.MARKETPLACES$TOKEN_PLACEHOLDER,
        },
      }}
      dismissText={I18nKey.BUTTON$CANCEL}
      submitText={I18nKey.MARKETPLACES$ADD_BUTTON}
      pendingText={I18nKey.MARKETPLACES$ADDING}
      isPending={isPending}
      onSubmit={(source, fields) => {
        // Blank input is treated differently for the two fields: a name of only spaces becomes ""
        // and is left out of the request, while such a token becomes an explicit null.
        const name = fields.name.trim();
        const token_secret = fields.token.trim() || null;
        // Spreading "" adds no property, which is how the empty name disappears. The name comes
        // after `source`, so it would replace one given there.
        add({ ...source, ...(name && { name }), token_secret, trusted }, { onSuccess: onAdded });
      }}
      onClose={onClose}
    >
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
    </AddFromSourceDialog>
  );
}
