/*
 * Works out what the websocket provider needs for a conversation: its address, its key and the
 * child conversations that stream along. The address is withheld while the sandbox can't answer,
 * and the choice of children depends on whether the backend has sandboxes. The values are derived
 * anew on each render from the record, the active backend and the conversation store.
 */
import type { ReactNode } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { ConversationWebSocketProvider } from "#/contexts/conversation-websocket/conversation-websocket-provider.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useSubConversations } from "#/hooks/conversations/use-sub-conversations.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { findPlannerConversationId } from "#/utils/conversations/plan-file.ts";

const UNREACHABLE_SANDBOX_STATUSES = ["PAUSED", "STARTING", "MISSING", "ERROR"];

/** Nobody answers at the address of a sandbox that doesn't run. */
function getReachableUrl({ sandbox_status, conversation_url }: AppConversation): string | null {
  // A record without a sandbox status isn't in the list, so its address is used.
  return UNREACHABLE_SANDBOX_STATUSES.includes(sandbox_status ?? "") ? null : conversation_url;
}

/**
 * The conversations that stream into this one. On an agent server only the planner does: other
 * children work on their own.
 */
function useStreamedSubConversations(conversationId: string, record: AppConversation | null) {
  const hasSandbox = offers(useActiveBackend().backend, "sandboxes");
  const localPlannerId = useConversationStore((state) => state.localPlanningConversationId);
  const plannerId = record && !hasSandbox ? localPlannerId : null;
  const known = record?.sub_conversation_ids ?? [];
  // The children on the record come first. The planner's id from the store fills in only while the
  // record names none.
  const ids = known.length === 0 && plannerId ? [plannerId] : known;

  const { data } = useSubConversations(ids);
  const conversations = (data ?? []).filter((conversation) => conversation !== null);
  if (hasSandbox) return { ids, conversations };
  // With two children of which one is the planner, only the planner's id and record go on. If none
  // is found among them, the id from the store still stands, and the list of records may then be
  // empty.
  const streamedId = findPlannerConversationId(conversations, conversationId) ?? plannerId;
  return {
    ids: streamedId ? [streamedId] : [],
    conversations: conversations.filter(({ id }) => id === streamedId),
  };
}

/** Connects the screens inside with the conversation as it happens. */
export function ConversationSocketScope({
  conversationId,
  children,
}: {
  conversationId: string;
  children: ReactNode;
}) {
  const { data } = useConversationRecord();
  // A record under another id would give this conversation the address and key of a different one.
  const record = data?.id === conversationId ? data : null;
  const { ids, conversations } = useStreamedSubConversations(conversationId, record);
  return (
    <ConversationWebSocketProvider
      conversationId={conversationId}
      conversationUrl={record && getReachableUrl(record)}
      sessionApiKey={record?.session_api_key ?? null}
      subConversationIds={ids}
      subConversations={conversations}
    >
      {children}
    </ConversationWebSocketProvider>
  );
}
