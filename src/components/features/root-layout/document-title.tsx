import { notifyManager, useQueryClient } from "@tanstack/react-query";
import { ExecutionStatus } from "@velquin/agent-server-client";
import { useCallback, useEffect, useSyncExternalStore } from "react";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getOwn } from "#/utils/data/get-own.ts";

const PRODUCT_TITLE = "Velquin";

const STATUS_EMOJI: ReadonlyMap<string, string> = new Map([
  [ExecutionStatus.RUNNING, "🟢"],
  [ExecutionStatus.FINISHED, "✅"],
  [ExecutionStatus.IDLE, "✅"],
  [ExecutionStatus.WAITING_FOR_CONFIRMATION, "✅"],
  [ExecutionStatus.PAUSED, "⚪"],
  [ExecutionStatus.ERROR, "🔴"],
  [ExecutionStatus.STUCK, "🔴"],
]);

/** What the page of the open conversation has loaded. */
function useLoadedConversation(conversationId: string | null): AppConversation | null {
  const client = useQueryClient();
  const { backend, orgId } = useActiveBackend();
  const subscribe = useCallback(
    (listener: () => void) => client.getQueryCache().subscribe(notifyManager.batchCalls(listener)),
    [client],
  );
  const queryKey = CONVERSATION_QUERY_KEYS.detail(conversationId, backend.id, orgId);
  const read = () => client.getQueryData<AppConversation | null>(queryKey) ?? null;
  return useSyncExternalStore(subscribe, read, read);
}

/** Tells an open conversation apart from others, and how it is, while another window is in front. */
function useDocumentTitle(): string {
  const { conversationId } = useNavigation();
  const record = useLoadedConversation(conversationId);
  const liveStatus = useExecutionStatusStore(({ executionStatusByConversation }) =>
    getOwn(executionStatusByConversation, conversationId),
  );
  if (!conversationId) return PRODUCT_TITLE;
  const emoji = STATUS_EMOJI.get(liveStatus ?? record?.execution_status ?? "");
  const title = record?.title ? `${record.title} | ${PRODUCT_TITLE}` : PRODUCT_TITLE;
  return emoji ? `${emoji} ${title}` : title;
}

/** The head has a title element already, and a browser shows the first one: so it is changed in place. */
export function DocumentTitle() {
  const title = useDocumentTitle();
  useEffect(() => {
    document.title = title;
    return () => {
      document.title = PRODUCT_TITLE;
    };
  }, [title]);
  return null;
}
