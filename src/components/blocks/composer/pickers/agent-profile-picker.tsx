/*
 * Shows the current agent profile on a button that opens the menu of all of them; the menu reads
 * the same hook for itself.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgAgent } from "#/icons/agent.tsx";
import { AgentProfileMenuItems } from "./agent-profile-menu-items.tsx";
import { PickerPopover } from "./picker-popover.tsx";
import { useAgentProfilePicker } from "./use-agent-profile-picker.ts";

const MAX_LENGTH = 18;

export function AgentProfilePicker() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { profiles, currentProfileName, isLoading, isSwitching } = useAgentProfilePicker();
  // Loading hides the button just like an empty list, so it doesn't show a placeholder before the
  // profiles are there.
  if (isLoading || profiles.length === 0) return null;
  // There are profiles, but none is known to be the current one.
  const name = currentProfileName ?? t(I18nKey.CHAT$AGENT_PROFILE_PLACEHOLDER);
  const tooltip = t(I18nKey.CHAT$SWITCH_AGENT_PROFILE);
  return (
    <PickerPopover
      icon={<SvgAgent aria-hidden className="size-4" />}
      text={name}
      maxLength={MAX_LENGTH}
      tooltip={tooltip}
      label={`${tooltip}: ${name}`}
      isBusy={isSwitching}
    >
      {(onClose) => <AgentProfileMenuItems onClose={onClose} />}
    </PickerPopover>
  );
}
