/*
 * Watches the event list of a running agent and shows a banner with a stop button when nothing has
 * changed for a minute. An effect sets a timer for the current list, and the timer stores that
 * list in state when it fires. The banner shows only while the stored list is still the one in the
 * event store, so a newer list hides it at once.
 */
import { Hourglass } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useInterruptConversation } from "#/hooks/conversations/use-run-conversation.ts";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import type { UiEvent } from "#/types/conversation-event.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isConversationStateUpdateEvent,
} from "#/utils/conversations/event-guards.ts";
import type { ChunkedList } from "#/utils/data/chunked-list.ts";
import { bannerActionClassName, ChatBanner } from "./chat-banner.tsx";

const PATIENCE_MS = 60_000;

/** A command may take as long as it likes: the model is asked again once it is done. */
function isToolAtWork(events: ChunkedList<UiEvent>): boolean {
  // State updates are skipped, since one may arrive while a tool runs and would hide the action
  // before it. For action, state update, state update, the action is found and the tool counts as
  // at work. An empty list finds nothing and counts as waiting for the model.
  const last = events.findLast((event) => !isConversationStateUpdateEvent(event));
  return last !== undefined && (isActionEvent(last) || isACPToolCallEvent(last));
}

/** Tells of a model that lets the user wait, and offers a way out. Closing it means to wait on. */
export function SilentModelBanner({ conversationId }: { conversationId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const interrupt = useInterruptConversation();
  const isRunning = useAgentState().curAgentState === AgentState.RUNNING;
  const events = useEventStore((store) => store.uiEvents);
  const isWaiting = isRunning && !isToolAtWork(events);
  /** What the conversation showed when the patience ended. */
  const [silentSince, setSilentSince] = useState<ChunkedList<UiEvent> | null>(null);
  // Each new list clears the old timer and starts a full wait again: an event after 50 seconds
  // puts the banner off to 110 seconds at the earliest.
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => setSilentSince(events), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [isWaiting, events]);

  // Closing stores null but leaves the effect's dependencies as they are, so no new timer starts
  // for the same list. The banner can return only after another event or another spell of waiting.
  if (!isWaiting || silentSince !== events) return null;
  return (
    <ChatBanner
      role="status"
      testId="silent-model-banner"
      icon={<Hourglass aria-hidden size={16} />}
      onClose={() => setSilentSince(null)}
      actions={
        <button
          type="button"
          disabled={interrupt.isPending}
          onClick={() => interrupt.mutate({ conversationId })}
          className={bannerActionClassName}
        >
          {t(I18nKey.BUTTON$STOP)}
        </button>
      }
    >
      {t(I18nKey.CHAT_INTERFACE$NO_ANSWER_YET)}
    </ChatBanner>
  );
}
