/*
 * Shows which account is in use, with controls to switch to another, add one or sign out, and a
 * note on where the sign-in is kept. It holds no state: each control calls back to the parent, and
 * the new account shows once the parent passes changed props.
 */
import { useTranslation } from "react-i18next";
import type { DravAuthState, DravConnectionMetadata } from "#/api/drav/drav-records.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AccountLine } from "../account-line.tsx";
import { SignInStorageNote } from "../sign-in/sign-in-storage-note.tsx";

type AccountBarProps = {
  /**
   * Supplies the list of connections and the details for the storage note. Which connection is in
   * use is taken from activeConnection instead.
   */
  authState: DravAuthState;
  /**
   * Required, so the parent can render this bar only once there is a connection in use.
   */
  activeConnection: DravConnectionMetadata;
  /**
   * Gets the id of the connection picked. An empty selection from the dropdown is dropped before
   * it comes to this.
   */
  onSwitchConnection: (connectionId: string) => void;
  onAddConnection: () => void;
  onSignOut: () => void;
};

/** Whose agents are listed below. */
export function AccountBar({
  authState,
  activeConnection,
  onSwitchConnection,
  onAddConnection,
  onSignOut,
}: AccountBarProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The dropdown appears from two connections on; with one there is nothing to switch to, and a
  // plain line shows the account. In the dropdown a connection goes by its team name, or by its
  // label when teamName is null or undefined.
  const { connections } = authState;
  return (
    <div className="border-border flex flex-wrap items-end gap-2 rounded-lg border p-3">
      {connections.length > 1 ? (
        <SettingsDropdownInput
          testId="managed-agents-connection"
          wrapperClassName="min-w-40 flex-1"
          label={t(I18nKey.BACKEND$DIGITALOCEAN_SWITCH_CONNECTION)}
          items={connections.map(({ id, teamName, label }) => ({
            key: id,
            label: teamName ?? label,
          }))}
          selectedKey={activeConnection.id}
          onSelectionChange={(id) => id && onSwitchConnection(id)}
          isClearable={false}
        />
      ) : (
        <AccountLine connection={activeConnection} />
      )}
      <div className="ms-auto flex gap-2">
        <BrandButton type="button" variant="secondary" onClick={onAddConnection}>
          {t(I18nKey.BACKEND$DIGITALOCEAN_ADD_CONNECTION)}
        </BrandButton>
        <BrandButton type="button" variant="secondary" onClick={onSignOut}>
          {t(I18nKey.BACKEND$DIGITALOCEAN_SIGN_OUT)}
        </BrandButton>
      </div>
      <SignInStorageNote authState={authState} className="w-full" />
    </div>
  );
}
