/*
 * Lists the agent profiles as rows of a menu. It reads the picker's state itself, so a host passes
 * only a way to close. Without profiles the caption, the rows and the hint are gone, yet the link
 * to the agents can still stand alone.
 */
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { PickerCaption, PickerRow, PickerSettingsLink } from "./picker-menu-parts.tsx";
import { useAgentProfilePicker } from "./use-agent-profile-picker.ts";

/** The agent profiles to choose from, in a menu of the host's. */
export function AgentProfileMenuItems({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const picker = useAgentProfilePicker();
  // Also decides on the separator, which would otherwise be the first thing in a menu without
  // rows.
  const hasProfiles = picker.profiles.length > 0;
  return (
    <>
      {hasProfiles && <PickerCaption>{t(I18nKey.SETTINGS$AVAILABLE_PROFILES)}</PickerCaption>}
      {picker.profiles.map((profile) => (
        <PickerRow
          key={profile.id}
          name={profile.name}
          isCurrent={profile.id === picker.currentProfileId}
          isDisabled={picker.isSwitching}
          onSelect={() => {
            // Selects before closing. While a switch is under way the rows are disabled, so a
            // second one can't be started from here.
            picker.selectProfile(profile);
            onClose();
          }}
        />
      ))}
      {hasProfiles && picker.isInConversation && (
        <p className="text-muted px-2 py-1 text-xs">
          {t(I18nKey.CHAT$START_NEW_WITH_PROFILE_HINT)}
        </p>
      )}
      {picker.isAvailable && getLockedCloudHost() === null && (
        <>
          {hasProfiles && <Separator inset="menu" />}
          <PickerSettingsLink
            to="/agents"
            label={t(I18nKey.CHAT$MANAGE_AGENT_PROFILES)}
            onClose={onClose}
          />
        </>
      )}
    </>
  );
}
