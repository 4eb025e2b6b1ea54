import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { useCallback, useEffect, useMemo, useSyncExternalStore } from "react";
import * as z from "zod/mini";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { isPinned } from "#/utils/conversations/conversation-tag-flags.ts";
import { listOf } from "#/utils/data/tolerant-schemas.ts";
import type { ConversationPage } from "./refresh-conversation-pages.ts";
import { useIdsBeingDeleted } from "./use-delete-conversation.ts";

/** All of them are asked for in one address. */
const MAX_COUNT = 100;

const StoredIds = listOf(z.string());
const parseIds = (text: string | null) => StoredIds.safeParse(parseStoredJson(text)).data ?? [];

const getStorageKey = ({ backend, orgId }: ActiveBackend) =>
  `velquin-seen-pins:${backend.id}:${orgId ?? ""}`;

const getIds = (conversations: readonly AppConversation[]) => conversations.map(({ id }) => id);

/** Leaves all others as they are: another window may have seen those. */
function rememberPins(
  key: string,
  seenIds: readonly string[],
  found: readonly AppConversation[],
): void {
  const stored = readBrowserStorage("localStorage", key);
  const seen = new Set(seenIds);
  const pinned = new Set(getIds(found.filter(isPinned)));
  const kept = parseIds(stored).filter((id) => !seen.has(id) || pinned.has(id));
  const pins = [...new Set([...kept, ...pinned])].slice(-MAX_COUNT);
  const text = pins.length > 0 ? JSON.stringify(pins) : null;
  if (text !== stored) writeBrowserStorage("localStorage", key, text);
}

function subscribe(listener: () => void): () => void {
  window.addEventListener("storage", listener);
  return () => window.removeEventListener("storage", listener);
}

/**
 * The pages of the list, and after them what this browser has seen pinned further down: it would
 * otherwise be out of sight once enough has happened elsewhere.
 */
export function useRememberedPins(
  pages: readonly ConversationPage[] | undefined,
): readonly ConversationPage[] | undefined {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  const key = getStorageKey(active);
  const loaded = useMemo(() => pages?.flatMap(({ items }) => items), [pages]);
  useEffect(() => {
    if (loaded) rememberPins(key, getIds(loaded), loaded);
  }, [key, loaded]);

  const stored = useSyncExternalStore(subscribe, () => readBrowserStorage("localStorage", key));
  // All of them are read while the list itself loads: one that comes later moves the rows below it.
  const missingIds = useMemo(() => {
    const loadedIds = new Set(getIds(loaded ?? []));
    return parseIds(stored).filter((id) => !loadedIds.has(id));
  }, [loaded, stored]);

  const deletedIds = useIdsBeingDeleted();
  const { data: pins } = useQuery({
    queryKey: [...CONVERSATION_QUERY_KEYS.lists, "pins", backend.id, orgId, missingIds],
    async queryFn() {
      const service = connect(active, AgentServerConversationService);
      const answer = await service.batchGetAppConversations(missingIds);
      const items = answer.filter((found) => found !== null);
      rememberPins(key, missingIds, items);
      items.sort((a, b) => b.updated_at.localeCompare(a.updated_at));
      // In the form of a list, so that it changes with all lists.
      return { pages: [{ items, next_page_id: null }] };
    },
    select: useCallback(
      (list: { pages: ConversationPage[] }) =>
        list.pages
          .flatMap(({ items }) => items)
          .filter((one) => isPinned(one) && !deletedIds.includes(one.id)),
      [deletedIds],
    ),
    enabled: missingIds.length > 0,
    placeholderData: keepPreviousData,
    meta: { disableToast: true },
  });
  return useMemo(
    () =>
      pages && pins && missingIds.length > 0
        ? [...pages, { items: pins, next_page_id: null }]
        : pages,
    [pages, pins, missingIds],
  );
}
