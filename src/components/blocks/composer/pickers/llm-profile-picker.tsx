/*
 * Shows the current LLM profile on a button and decides which of two menus it opens: a wide panel
 * with agents and LLM profiles on the home page, or else the LLM profiles alone. The state of the
 * agents is read here and handed to the panel.
 */
import { useTranslation } from "react-i18next";
import { ModelCatalogWarning } from "#/components/blocks/llm/model-catalog-warning.tsx";
import { useIsModelMissingFromCatalog } from "#/hooks/llm-profiles/use-is-model-missing-from-catalog.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgAgent } from "#/icons/agent.tsx";
import { HomeProfilePickerPanel } from "./home-profile-picker-panel.tsx";
import { LlmProfileMenuItems } from "./llm-profile-menu-items.tsx";
import { PickerPopover } from "./picker-popover.tsx";
import { ProfileInitials } from "./profile-initials.tsx";
import { useAgentProfilePicker } from "./use-agent-profile-picker.ts";
import type { LlmProfilePickerState } from "./use-llm-profile-picker.ts";

const MAX_LENGTH = 18;

/** On the home page it also tells and changes the agent that the next conversation runs. */
export function LlmProfilePicker({
  picker,
  onAddProfileToConversation,
}: {
  picker: LlmProfilePickerState;
  onAddProfileToConversation?: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const agents = useAgentProfilePicker();
  const isMissing = useIsModelMissingFromCatalog()(picker.currentProfileModel);
  // With a handler for adding a profile the button stays even for an empty list, as its menu still
  // has that to offer. The return has to come after the hooks, which React needs in the same order
  // on each render.
  if (picker.profiles.length === 0 && !onAddProfileToConversation) return null;
  // The panel has no place for adding a profile, so a handler for that leads to the plain menu.
  const isHome = agents.isAvailable && !agents.isInConversation && !onAddProfileToConversation;
  // Initials for a known agent, a general icon for none; it reaches the button only on the home
  // page.
  const agentIcon = agents.currentProfileName ? (
    <ProfileInitials name={agents.currentProfileName} />
  ) : (
    <SvgAgent aria-hidden className="size-4" />
  );
  return (
    <PickerPopover
      icon={isHome && agentIcon}
      text={picker.currentProfileName ?? t(I18nKey.LLM$SELECT_MODEL_PLACEHOLDER)}
      maxLength={MAX_LENGTH}
      warning={isMissing && <ModelCatalogWarning compact />}
      isBusy={picker.isSwitching}
      className={isHome ? "sm:w-120" : undefined}
    >
      {(onClose) =>
        isHome ? (
          <HomeProfilePickerPanel agents={agents} picker={picker} onClose={onClose} />
        ) : (
          <LlmProfileMenuItems
            picker={picker}
            onClose={onClose}
            onAddProfileToConversation={onAddProfileToConversation}
          />
        )
      }
    </PickerPopover>
  );
}
