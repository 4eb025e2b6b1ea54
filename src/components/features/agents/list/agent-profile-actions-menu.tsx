/*
 * Offers duplicating, activating and deleting for one profile. It holds no state and doesn't know
 * the profile: the row passes callbacks already bound to it, along with the translated reasons why
 * an action can't be had.
 */
import { useTranslation } from "react-i18next";
import { RowAction, RowActionsMenu } from "#/components/shared/menu/row-actions-menu.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type AgentProfileActionsMenuProps = {
  onDuplicate: () => void;
  onSetActive: () => void;
  onDelete: () => void;
  /**
   * Absent when the profile may be deleted. Delete has no other condition here.
   */
  deleteDisabledReason?: string;
  /**
   * Explains a refusal only. Being active already, or an activation under way, disables the action
   * through the two flags below, without needing a reason.
   */
  setActiveDisabledReason?: string;
  isActive: boolean;
  isActivating: boolean;
};

/** The button at the end of a profile's row, with what it opens. */
export function AgentProfileActionsMenu({
  onDuplicate,
  onSetActive,
  onDelete,
  deleteDisabledReason,
  setActiveDisabledReason,
  isActive,
  isActivating,
}: AgentProfileActionsMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <RowActionsMenu
      buttonTestId="agent-profile-menu-button"
      label={t(I18nKey.SETTINGS$PROFILE_MENU)}
    >
      <RowAction
        testId="agent-profile-duplicate"
        label={t(I18nKey.BUTTON$DUPLICATE)}
        onSelect={onDuplicate}
      />
      <RowAction
        testId="agent-profile-set-active"
        label={t(I18nKey.SETTINGS$PROFILE_SET_ACTIVE)}
        onSelect={onSetActive}
        isDisabled={isActive || isActivating}
        disabledReason={setActiveDisabledReason}
        showsReason
      />
      <RowAction
        testId="agent-profile-delete"
        label={t(I18nKey.BUTTON$DELETE)}
        onSelect={onDelete}
        disabledReason={deleteDisabledReason}
      />
    </RowActionsMenu>
  );
}
