/*
 * Builds the menu of one model router, with entries to edit, activate and delete it. It holds no
 * state: each entry calls the callback it was given, and leaving out onActivate removes its entry.
 */
import { useTranslation } from "react-i18next";
import { RowAction, RowActionsMenu } from "#/components/shared/menu/row-actions-menu.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export type MetaProfileActionsMenuProps = {
  isActive: boolean;
  onEdit: () => void;
  onDelete: () => void;
  /** Absent where each agent has a router of its own. */
  onActivate?: () => void;
  /**
   * Disables the entry for activating, so that a second activation isn't started during the first.
   * The entry is also disabled, but still shown, on the router that is active already.
   */
  isActivating: boolean;
};

export function MetaProfileActionsMenu({
  isActive,
  onEdit,
  onDelete,
  onActivate,
  isActivating,
}: MetaProfileActionsMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <RowActionsMenu
      buttonTestId="meta-profile-menu-button"
      label={t(I18nKey.SETTINGS$PROFILE_MENU)}
    >
      <RowAction testId="meta-profile-edit" label={t(I18nKey.BUTTON$EDIT)} onSelect={onEdit} />
      {onActivate && (
        <RowAction
          testId="meta-profile-activate"
          label={t(I18nKey.SETTINGS$META_PROFILE_ACTIVATE)}
          onSelect={onActivate}
          isDisabled={isActive || isActivating}
        />
      )}
      <RowAction
        testId="meta-profile-delete"
        label={t(I18nKey.BUTTON$DELETE)}
        onSelect={onDelete}
      />
    </RowActionsMenu>
  );
}
