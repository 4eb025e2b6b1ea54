/*
 * Puts two choices side by side, the agent first and the LLM profile second, or one above the
 * other on narrow screens. Both work on state that the host passes in, and choosing in either
 * column closes the whole panel. The agent's rows are built here, while those of the LLM profiles
 * are the same as in the plain menu.
 */
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { LlmProfileRows } from "./llm-profile-menu-items.tsx";
import { PickerCaption, PickerRow, PickerSettingsLink } from "./picker-menu-parts.tsx";
import { ProfileInitials } from "./profile-initials.tsx";
import type { AgentProfilePickerState } from "./use-agent-profile-picker.ts";
import type { LlmProfilePickerState } from "./use-llm-profile-picker.ts";

/** With the room for the focus ring of a row, which scrolling would cut. */
const COLUMN_CLASS = "-m-1 flex min-w-0 flex-1 flex-col gap-0.5 p-1 sm:overflow-y-auto";

/** Who takes the next task, and with which model. */
export function HomeProfilePickerPanel({
  agents,
  picker,
  onClose,
}: {
  /**
   * Handed over by the host, so that the icon on its button and the marked row come from the same
   * state.
   */
  agents: AgentProfilePickerState;
  /**
   * The number in the second caption counts its profiles, whether or not they can be switched.
   */
  picker: LlmProfilePickerState;
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <>
      <div className="flex flex-col gap-1 sm:max-h-80 sm:min-h-0 sm:flex-row">
        <div className={COLUMN_CLASS}>
          <PickerCaption>{t(I18nKey.CHAT$SWITCH_AGENT_PROFILE)}</PickerCaption>
          {agents.profiles.map((profile) => (
            <PickerRow
              key={profile.id}
              icon={<ProfileInitials name={profile.name} />}
              name={profile.name}
              isCurrent={profile.id === agents.currentProfileId}
              isDisabled={agents.isSwitching}
              onSelect={() => {
                // The panel closes without waiting for the switch. If it is opened again
                // meanwhile, isSwitching keeps the agent rows disabled.
                agents.selectProfile(profile);
                onClose();
              }}
            />
          ))}
        </div>
        <div className={COLUMN_CLASS}>
          <PickerCaption>
            {t(I18nKey.SETTINGS$AGENT_PROFILE_LLM_LABEL)}{" "}
            <span className="bg-interactive-selected rounded-full px-1.5">
              {picker.profiles.length}
            </span>
          </PickerCaption>
          <LlmProfileRows picker={picker} onClose={onClose} />
        </div>
      </div>
      {getLockedCloudHost() === null && (
        <>
          <Separator inset="menu" />
          <PickerSettingsLink to="/agents" label={t(I18nKey.DO_AGENTS$MANAGE)} onClose={onClose} />
        </>
      )}
    </>
  );
}
