/*
 * Tells whether the composer offers agent profiles, with three answers: true, false, or null while
 * the history that would settle it is still loading. A conversation counts as begun through an
 * event of the user or agent, a pending message or a model switch, so the first of these stores to
 * know of it is enough. The query for the profiles is enabled only while a choice still seems
 * possible.
 */
import { useConversationWebSocket } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { useAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { isStartId } from "#/stores/conversation-launch-store.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { useModelStore } from "#/stores/model-store.ts";
import { isPendingIn, usePendingMessageStore } from "#/stores/pending-message-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import {
  isConversationStateUpdateEvent,
  isSystemPromptEvent,
} from "#/utils/conversations/event-guards.ts";
import { getOwn } from "#/utils/data/get-own.ts";

/**
 * System prompts and state updates can have the agent as their source too. If they counted, a
 * conversation in which nobody has spoken would seem to have begun.
 */
const isOfConversation = (event: ConversationEvent): boolean =>
  event.source === "user" ||
  (event.source === "agent" &&
    !isSystemPromptEvent(event) &&
    !isConversationStateUpdateEvent(event));

/** Among the first events, unless nothing has been said yet. */
function hasBegun(events: Iterable<ConversationEvent>): boolean {
  for (const event of events) if (isOfConversation(event)) return true;
  return false;
}

/** Null while its history is on the way. */
function useHasConversationStarted(conversationId: string | null): boolean | null {
  // Without a socket context there is no history to wait for.
  const isLoadingHistory = useConversationWebSocket()?.isLoadingHistory ?? false;
  const hasEvents = useEventStore(({ events }) => hasBegun(events));
  const hasPending = usePendingMessageStore(({ pendingMessages }) =>
    pendingMessages.some(isPendingIn(conversationId)),
  );
  const hasModelSwitch = useModelStore(({ entriesByConversation }) =>
    Boolean(getOwn(entriesByConversation, conversationId)?.length),
  );
  // One sign of a start settles it even during loading; only the lack of any has to wait for the
  // history.
  if (hasEvents || hasPending || hasModelSwitch) return true;
  return isLoadingHistory ? null : false;
}

/** Whether the user can still say which agent is to do the work; null while nobody can tell. */
export function useOffersAgentProfiles(): boolean | null {
  const { conversationId } = useOptionalConversationId();
  const hasStarted = useHasConversationStarted(conversationId);
  const isAvailable = useAgentProfilesAvailable();
  const isOpen = conversationId !== null;
  // A null hasStarted passes as not started here, so the profiles are already asked for while the
  // history loads.
  const canChoose = isAvailable && !(isOpen && (hasStarted || isStartId(conversationId)));
  const { data } = useAgentProfiles({ enabled: canChoose });
  if (isOpen && canChoose && hasStarted === null) return null;
  // A list that is empty or not there yet gives false, not null.
  return canChoose && Boolean(data?.profiles.length);
}
