/*
 * Puts the slash commands between the composer and the host's `onSubmit`. A submitted text goes
 * through a chain of handlers, and what none of them takes reaches `send`, which adds the
 * attachments from the store. The boolean that comes back up the chain tells `handleSubmit`
 * whether a message went out, and so what becomes of the draft.
 */
import { memo } from "react";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useSubConversationStartTask } from "#/hooks/conversations/use-sub-conversation-start-task.ts";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import type { ComposerAttachments } from "#/stores/pending-message.ts";
import { AgentState } from "#/types/agent-state.ts";
import { setConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { isTransitionalStatus } from "#/utils/conversations/execution-status.ts";
import { ChatComposer } from "./chat-composer.tsx";
import { useBtwCommand } from "./slash/use-btw-command.ts";
import { useGoalCommand } from "./slash/use-goal-command.ts";
import { useModelSlashCommand } from "./slash/use-model-slash-command.ts";
import { usePlanCodeCommands } from "./slash/use-plan-code-commands.ts";
import { useChatFileUpload } from "./use-chat-file-upload.ts";

export type SendMessage = (text: string, attachments: ComposerAttachments) => void;

type InteractiveChatBoxProps = {
  onSubmit: SendMessage;
  /**
   * Locks the composer and also tells it that a new conversation is pending.
   */
  disabled?: boolean;
  placeholder?: string;
  persistDraft?: boolean;
};

/** The composer of a conversation: commands are carried out, everything else goes to the host. */
export const InteractiveChatBox = memo(function InteractiveChatBox({
  onSubmit,
  disabled = false,
  placeholder,
  persistDraft = true,
}: InteractiveChatBoxProps) {
  const routeId = useOptionalConversationId().conversationId;
  const { data: record } = useConversationRecord();
  // The record's id stands in when the route has none; the commands get null when both are absent.
  const conversationId = routeId ?? record?.id ?? null;
  const { curAgentState } = useAgentState();
  const plannerTaskId = useConversationStore((store) => store.subConversationTaskId);
  // While this task is in transition, the composer is disabled.
  const planner = useSubConversationStartTask(plannerTaskId, record?.id);
  const { handleUpload } = useChatFileUpload();

  // Reads the store when the text is sent instead of subscribing to it, so changed attachments
  // don't render this again. The true it returns marks the text as a message for the handlers
  // above it.
  const send = (text: string) => {
    const { images, files, imagesMarkedUploadAsFile, clearAllFiles } =
      useConversationStore.getState();
    // Cleared first: when the host can't send, it puts them back.
    clearAllFiles();
    onSubmit(text, { images, files, imagesMarkedUploadAsFile });
    return true;
  };
  // Each takes what begins with its command, and leaves the rest to the next.
  const sendBeside = useBtwCommand(conversationId, send);
  const sendInMode = usePlanCodeCommands(conversationId, curAgentState, sendBeside);
  const sendToGoal = useGoalCommand(conversationId, sendInMode);
  // The chain is built from its end, so the handler made last sees the text first: model, goal,
  // plan and code, btw, then `send`.
  const sendText = useModelSlashCommand(conversationId, sendToGoal);

  const handleSubmit = (text: string) => {
    const isMessage = sendText(text);
    // A message's draft stays until the agent has the message.
    if (!isMessage && persistDraft && routeId) {
      // A command has no delivery to wait for, so its draft goes at once. This needs the route's
      // own id; the one borrowed from the record doesn't count here.
      setConversationState(routeId, { draftMessage: null });
    }
  };

  return (
    <ChatComposer
      disabled={
        disabled ||
        curAgentState === AgentState.AWAITING_USER_CONFIRMATION ||
        isTransitionalStatus(planner.taskStatus)
      }
      isNewConversationPending={disabled}
      placeholder={placeholder}
      persistDraft={persistDraft}
      onSubmit={handleSubmit}
      onFilesPaste={handleUpload}
    />
  );
});
