import {
  type InfiniteData,
  notifyManager,
  type QueryClient,
  replaceEqualDeep,
  useQueryClient,
} from "@tanstack/react-query";
import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { getStartTaskId } from "./start-task-id.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  type ConversationLaunch,
  useConversationLaunchStore,
} from "#/stores/conversation-launch-store.ts";
import type { AppConversation, AppConversationStartTask } from "#/types/app-conversation.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import {
  type ConversationTitleResolver,
  createTitleResolver,
  findNextTitleDeadline,
  type KnownTitles,
  readKnownTask,
  readKnownTitle,
} from "./resolve-conversation-title.ts";

type ConversationList = InfiniteData<{ items: AppConversation[] }>;

const PAGE_SIZE = 20;
const changeTime = ({ updated_at }: AppConversation) =>
  parseServerTimestamp(updated_at).getTime() || 0;

/**
 * What the query cache says of names. Lists change all the time while agents work; this changes only
 * with a name.
 */
function createKnownTitlesReader(
  client: QueryClient,
  { backend, orgId }: ActiveBackend,
  openId: string | null,
  taskIds: readonly string[],
): () => KnownTitles {
  const listKey = CONVERSATION_QUERY_KEYS.paginated(PAGE_SIZE, backend.id, orgId);
  const recordKey = CONVERSATION_QUERY_KEYS.detail(openId, backend.id, orgId);
  let lastData: unknown[] | undefined;
  let known: KnownTitles = { conversations: {}, tasks: {} };

  return () => {
    const list = client.getQueryData<ConversationList>(listKey);
    const record = client.getQueryData<AppConversation | null>(recordKey);
    const tasks = taskIds.map((id) =>
      client.getQueryData<AppConversationStartTask | null>(CONVERSATION_QUERY_KEYS.startTask(id)),
    );
    const data = [list, record, ...tasks];
    if (lastData && data.every((one, index) => one === lastData?.[index])) return known;
    lastData = data;

    const conversations: KnownTitles["conversations"] = {};
    let listed: AppConversation | undefined;
    for (const item of list?.pages.flatMap(({ items }) => items) ?? []) {
      conversations[item.id] ??= readKnownTitle([item]);
      if (item.id === record?.id) listed ??= item;
    }
    if (record) {
      const isListNewer =
        listed &&
        (changeTime(listed) - changeTime(record) ||
          (client.getQueryState(listKey)?.dataUpdatedAt ?? 0) -
            (client.getQueryState(recordKey)?.dataUpdatedAt ?? 0)) > 0;
      const copies = listed ? [record, listed] : [record];
      conversations[record.id] = readKnownTitle(isListNewer ? copies.reverse() : copies);
    }
    const next: KnownTitles = {
      conversations,
      tasks: Object.fromEntries(
        tasks.flatMap((task) => (task ? [[task.id, readKnownTask(task)]] : [])),
      ),
    };
    known = replaceEqualDeep(known, next);
    return known;
  };
}

function useKnownTitles(launches: readonly ConversationLaunch[]): KnownTitles {
  const client = useQueryClient();
  const active = useActiveBackend();
  const { conversationId } = useOptionalConversationId();
  const read = useMemo(() => {
    const startIds = [conversationId, ...launches.map(({ targetId }) => targetId)];
    const taskIds = new Set(startIds.flatMap((id) => getStartTaskId(id) ?? []));
    return createKnownTitlesReader(client, active, conversationId, [...taskIds]);
  }, [client, active, conversationId, launches]);
  const subscribe = useCallback(
    (listener: () => void) => client.getQueryCache().subscribe(notifyManager.batchCalls(listener)),
    [client],
  );
  return useSyncExternalStore(subscribe, read, read);
}

/** Draws again once titles have been waited for long enough. */
function useTitleClock(titles: KnownTitles, launches: readonly ConversationLaunch[]): number {
  const [now, setNow] = useState(Date.now);
  const deadline = useMemo(
    () => findNextTitleDeadline(titles, launches, now),
    [titles, launches, now],
  );
  useEffect(() => {
    if (deadline === null) return;
    const timer = setTimeout(() => setNow(Date.now()), Math.max(deadline - Date.now(), 0) + 1);
    return () => clearTimeout(timer);
  }, [deadline]);
  return now;
}

/**
 * What to call a conversation, or the start of one: it may have been named by the user, by the agent
 * or by nobody yet. The function stays the same for as long as no answer can have changed.
 */
export function useConversationTitleResolver(): ConversationTitleResolver {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const launchById = useConversationLaunchStore((store) => store.launches);
  const launches = useMemo(
    () => Object.values(launchById).filter((launch) => launch !== undefined),
    [launchById],
  );
  const titles = useKnownTitles(launches);
  const now = useTitleClock(titles, launches);
  const unnamed = t(I18nKey.SIDEBAR$NEW_CHAT);
  return useMemo(
    () => createTitleResolver(titles, launches, active, now, unnamed),
    [titles, launches, active, now, unnamed],
  );
}
