/*
 * Renders one menu row with two controls: a switch that hides old conversations and a dropdown for
 * the age from which they count as old. Both read from the preferences store and write to it
 * directly, so the component takes no props and keeps no state.
 */
import { EyeOff } from "lucide-react";
import { useTranslation } from "react-i18next";
import { EnumFilterDropdown } from "#/components/shared/menu/enum-filter-dropdown.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  OLDER_CONVERSATION_CUTOFF_OPTIONS,
  type OlderConversationCutoff,
  useConversationPanelPreferences,
} from "#/stores/conversation-panel-preferences.ts";
import { LayoutMenuItem } from "./layout-menu-item.tsx";

/**
 * Typed as a Record, so a new cutoff without a label fails to compile.
 */
const OLDER_CUTOFF_LABEL_KEYS: Record<OlderConversationCutoff, I18nKey> = {
  "1h": I18nKey.CONVERSATION_PANEL$OLDER_OVER_ONE_HOUR,
  "1d": I18nKey.CONVERSATION_PANEL$OLDER_OVER_ONE_DAY,
  "7d": I18nKey.CONVERSATION_PANEL$OLDER_OVER_ONE_WEEK,
  "30d": I18nKey.CONVERSATION_PANEL$OLDER_OVER_THIRTY_DAYS,
};

/** Whether old conversations are left out, and from which age on they are old. */
export function OlderConversationsToggle() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const preferences = useConversationPanelPreferences();
  // The switch shows the opposite of the stored value: it is on while showOlderConversations is
  // false. The row's button stretches over the whole row, so the dropdown needs its z-1 to lie
  // above it; otherwise a click on it would flip the switch.
  return (
    <LayoutMenuItem
      variant="toggle"
      icon={EyeOff}
      label={t(I18nKey.CONVERSATION_PANEL$HIDE_CONVERSATIONS)}
      selected={!preferences.showOlderConversations}
      onSelect={preferences.toggleShowOlderConversations}
    >
      <EnumFilterDropdown
        testId="older-conversation-cutoff"
        value={preferences.olderConversationCutoff}
        options={OLDER_CONVERSATION_CUTOFF_OPTIONS}
        labelKeyByValue={OLDER_CUTOFF_LABEL_KEYS}
        ariaLabel={t(I18nKey.CONVERSATION_PANEL$OLDER_CUTOFF_LABEL)}
        emphasizeNonDefault={false}
        isMenuItem
        onChange={preferences.setOlderConversationCutoff}
        className="z-1"
        triggerClassName="gap-0 py-0.5 ps-1.5 pe-0.5 text-xs font-normal"
      />
    </LayoutMenuItem>
  );
}
