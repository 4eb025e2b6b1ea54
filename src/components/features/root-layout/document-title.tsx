/*
 * Keeps the window's title in step with what is open: an emoji for the status and the title of a
 * conversation, or else the title of an extension's page, or else the product's name alone. The
 * conversation is read from the query cache and never fetched here, so its title appears once
 * another component has loaded it. A live status from the store goes before the one in that
 * record.
 */
import { notifyManager, useQueryClient } from "@tanstack/react-query";
import { ExecutionStatus } from "@velquin/agent-server-client";
import { useCallback, useEffect, useSyncExternalStore } from "react";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import { useExtensionPagesStore } from "#/stores/extension-pages-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { findExtensionPage } from "#/utils/extensions/find-extension-page.ts";

const PRODUCT_TITLE = "Velquin";

/**
 * A status without an entry, or an unknown one, shows no emoji.
 */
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
  // Wrapped so that listeners are told in a batch, not in the midst of a cache update. The
  // callback is kept stable because React subscribes anew whenever it changes.
  const subscribe = useCallback(
    (listener: () => void) => client.getQueryCache().subscribe(notifyManager.batchCalls(listener)),
    [client],
  );
  const queryKey = CONVERSATION_QUERY_KEYS.detail(conversationId, backend.id, orgId);
  // Returns the cached object itself, not a copy: a new object on each read would look like a
  // change and render without end.
  const read = () => client.getQueryData<AppConversation | null>(queryKey) ?? null;
  return useSyncExternalStore(subscribe, read, read);
}

/** What an app calls the page that is open. */
function useExtensionPageTitle(): string | undefined {
  const { currentPath } = useNavigation();
  const pages = useExtensionPagesStore((state) => state.pages);
  // "/extensions/mail/inbox/7" gives "mail" and "inbox/7". Without a slash after the name nothing
  // matches, and both are "".
  const [, name = "", rest = ""] = /^\/extensions\/([^/]+)\/(.*)/.exec(currentPath) ?? [];
  return findExtensionPage(pages, name, rest)?.contribution.title;
}

const nameWindow = (title: string | null | undefined) =>
  title ? `${title} | ${PRODUCT_TITLE}` : PRODUCT_TITLE;

/** Tells an open conversation apart from others, and how it is, while another window is in front. */
function useDocumentTitle(): string {
  const { conversationId } = useNavigation();
  const record = useLoadedConversation(conversationId);
  const liveStatus = useExecutionStatusStore(({ executionStatusByConversation }) =>
    getOwn(executionStatusByConversation, conversationId),
  );
  const pageTitle = useExtensionPageTitle();
  if (!conversationId) return nameWindow(pageTitle);
  const emoji = STATUS_EMOJI.get(liveStatus ?? record?.execution_status ?? "");
  const title = nameWindow(record?.title);
  return emoji ? `${emoji} ${title}` : title;
}

/** The head has a title element already, and a browser shows the first one: so it is changed in place. */
export function DocumentTitle() {
  const title = useDocumentTitle();
  useEffect(() => {
    document.title = title;
    // Also runs before each change of title, where the effect sets the new one right after; on
    // unmount the product's name stays.
    return () => {
      document.title = PRODUCT_TITLE;
    };
  }, [title]);
  return null;
}
