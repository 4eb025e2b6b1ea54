/*
 * Lays out the mode switch and the pickers of agent and model in a row, and offers in
 * `OverflowMenu` what doesn't fit. The choices stay in the row even then, because
 * `useInlineChoices` measures them there. The state of the model pickers is held here, so that the
 * row and the menu share it. Both can also open the modal that adds an LLM profile.
 */
import { useRef, useState } from "react";
import { AgentModeSwitch } from "#/components/blocks/agent-status/agent-mode-switch.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAcpContext } from "#/hooks/acp/use-acp-context.ts";
import { useActiveAgentProfile } from "#/hooks/agent-profiles/use-active-agent-profile.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { cn } from "#/utils/cn.ts";
import { AcpModelMenuItems } from "../pickers/acp-model-menu-items.tsx";
import { AcpModelPicker } from "../pickers/acp-model-picker.tsx";
import { AgentProfilePicker } from "../pickers/agent-profile-picker.tsx";
import { LlmProfileMenuItems } from "../pickers/llm-profile-menu-items.tsx";
import { LlmProfilePicker } from "../pickers/llm-profile-picker.tsx";
import { useAcpModelPicker } from "../pickers/use-acp-model-picker.ts";
import { useLlmProfilePicker } from "../pickers/use-llm-profile-picker.ts";
import { useOpenInConversation } from "../pickers/use-open-in-conversation.ts";
import { type Choice, needsOverflow } from "./fit-choices.ts";
import { OverflowMenu } from "./overflow-menu.tsx";
import { useConversationAdditions } from "./use-conversation-additions.ts";
import { useInlineChoices } from "./use-inline-choices.ts";

/**
 * Imported dynamically, so that the modal's code stays out of this module.
 */
const ConversationConfigurationModal = createLaterComponent(
  async () =>
    (
      await import("#/components/blocks/conversation-configuration/conversation-configuration-modal.tsx")
    ).ConversationConfigurationModal,
);

/** What runs the conversation: the agent, its model and its way to work. What has no room is in a menu. */
export function ComposerChoices({
  disabled,
  offersAgentProfiles,
  spaceBesides,
}: {
  disabled: boolean;
  /** Null while that isn't known. */
  offersAgentProfiles: boolean | null;
  /** What has to stay free in the element around them, in pixels. */
  spaceBesides: number;
}) {
  const { conversationId } = useOptionalConversationId();
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const { isAcpContext } = useAcpContext();
  const isAgentLoading = useActiveAgentProfile().isLoading;
  const acp = useAcpModelPicker();
  const llm = useLlmProfilePicker();

  const { canAdd, canAddLlmProfile } = useConversationAdditions();
  // The modal also needs `canAdd` when it renders, so it disappears once the conversation takes no
  // more additions, even if `isAdding` is still true.
  const [isAdding, setIsAdding] = useOpenInConversation();
  // The picker and the menu get no callback at all while a profile can't be added.
  const addLlmProfile = canAddLlmProfile && !disabled ? () => setIsAdding(true) : undefined;

  const rowRef = useRef<HTMLDivElement>(null);
  // With widths of 90, 120 and 110 for mode, model and agent, 221 pixels hold only the mode: the
  // model moves to the menu and the agent is left out. Before the first measurement both are
  // empty, so there is no menu.
  const { offered, inline } = useInlineChoices(rowRef, spaceBesides);
  // A choice that renders nothing measures zero and isn't among the offered, so it doesn't count
  // as hidden.
  const isHidden = (choice: Choice) => offered.includes(choice) && !inline.has(choice);
  // A hidden choice has to keep its natural width, or it could never be found to fit again. So it
  // is made invisible and taken out of the flow, where `display: none` would make it measure zero.
  // An empty wrapper does get that, which also spares the row a gap.
  const placeOf = (choice: Choice) => ({
    "data-choice": choice,
    className: cn(
      "w-max shrink-0 empty:hidden",
      !inline.has(choice) && "invisible absolute top-0 left-0",
    ),
  });

  // All at once: one that came later would push the others aside. Those that are there stay while the
  // user goes to another conversation, most of all to the one that a task has just started.
  const isLoading = isAgentLoading || (isAcpContext ? acp : llm).isLoading;
  // Never goes back to false while this is mounted, so later loading doesn't hide the row.
  const [hasLoaded, setHasLoaded] = useState(false);
  // Setting state while rendering makes React render again at once, before it shows anything. The
  // check of `hasLoaded` keeps that from going on forever.
  if (!isLoading && !hasLoaded) setHasLoaded(true);
  // Until then the row is invisible but rendered, so the choices can be measured before they
  // appear.
  const isShown = hasLoaded && offersAgentProfiles !== null;
  return (
    <div
      ref={rowRef}
      className={cn("relative flex shrink-0 items-center gap-3", !isShown && "invisible")}
    >
      <div {...placeOf("mode")}>{isCloud && !isAcpContext && <AgentModeSwitch />}</div>
      <div {...placeOf("agent")}>
        {/* On the home page, the picker of the model offers them too. */}
        {offersAgentProfiles && conversationId && <AgentProfilePicker />}
      </div>
      <div {...placeOf("model")}>
        {isAcpContext ? (
          <AcpModelPicker picker={acp} />
        ) : (
          <LlmProfilePicker picker={llm} onAddProfileToConversation={addLlmProfile} />
        )}
      </div>
      {needsOverflow(offered, inline) && (
        <OverflowMenu
          hasMode={isHidden("mode")}
          renderModels={
            isHidden("model")
              ? (onClose) =>
                  isAcpContext ? (
                    <AcpModelMenuItems picker={acp} onClose={onClose} />
                  ) : (
                    <LlmProfileMenuItems
                      picker={llm}
                      onClose={onClose}
                      onAddProfileToConversation={addLlmProfile}
                    />
                  )
              : null
          }
        />
      )}
      {isAdding && canAdd && conversationId && (
        <ConversationConfigurationModal
          key={conversationId}
          conversationId={conversationId}
          section="models"
          onClose={() => setIsAdding(false)}
        />
      )}
    </div>
  );
}
