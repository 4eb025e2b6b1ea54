import type { TitleGeneration } from "@velquin/agent-server-client";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { getStartTaskId } from "./start-task-id.ts";
import type { ConversationLaunch } from "#/stores/conversation-launch-store.ts";
import type { AppConversation, AppConversationStartTask } from "#/types/app-conversation.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { isDefaultConversationTitle } from "./use-conversation-record.ts";

/** For so long the row of a start says nothing rather than its message, which a title may replace. */
const LAUNCH_TITLE_GRACE_MS = 8000;

type KnownTitle = {
  /** Null for one that says no more than the id. */
  title: string | null;
  generation: TitleGeneration | null;
};
type KnownTask = KnownTitle & { message: string; conversationId: string | null };

/** What the servers have said of names, by id. Plain data, so that two states of it can be compared. */
export type KnownTitles = {
  conversations: Record<string, KnownTitle | undefined>;
  tasks: Record<string, KnownTask | undefined>;
};

/** From the copies of one conversation, the newest first. */
export function readKnownTitle(copies: readonly AppConversation[]): KnownTitle {
  const named = copies.find(({ id, title }) => !isDefaultConversationTitle(title, id));
  return {
    title: named?.title?.trim() ?? null,
    generation: (named ?? copies[0])?.title_generation ?? null,
  };
}

export function readKnownTask(task: AppConversationStartTask): KnownTask {
  const content = task.request.initial_message?.content ?? [];
  return {
    title: task.request.title?.trim() ?? null,
    generation: task.title_generation ?? null,
    message: content.flatMap((part) => (part.type === "text" ? part.text : [])).join(" "),
    conversationId: task.app_conversation_id,
  };
}

const isPending = (generation: TitleGeneration | null | undefined) =>
  generation?.status === "pending";

const deadlineOf = (generation: TitleGeneration | null | undefined): number =>
  generation && isPending(generation)
    ? parseServerTimestamp(generation.deadline_at).getTime()
    : Number.NEGATIVE_INFINITY;

const graceEndOf = ({ startedAt }: ConversationLaunch) => startedAt + LAUNCH_TITLE_GRACE_MS;

/** When the next title has been waited for long enough. */
export function findNextTitleDeadline(
  { conversations, tasks }: KnownTitles,
  launches: readonly ConversationLaunch[],
  now: number,
): number | null {
  const known = [...Object.values(conversations), ...Object.values(tasks)];
  let next = Number.POSITIVE_INFINITY;
  const consider = (deadline: number) => {
    if (deadline > now && deadline < next) next = deadline;
  };
  for (const one of known) consider(deadlineOf(one?.generation));
  for (const launch of launches) consider(graceEndOf(launch));
  return Number.isFinite(next) ? next : null;
}

export type ResolvedConversationTitle = {
  title: string;
  /** A better one is on its way. */
  pending: boolean;
};

export type ConversationTitleResolver = (
  id: string,
  fallback?: string | null,
) => ResolvedConversationTitle;

/** The id may be that of a conversation or that of its start. */
export function createTitleResolver(
  { conversations, tasks }: KnownTitles,
  allLaunches: readonly ConversationLaunch[],
  { backend, orgId }: ActiveBackend,
  now: number,
  /** The name of those that have none. */
  unnamed: string,
): ConversationTitleResolver {
  const launches = new Map<string, ConversationLaunch>();
  const targetsElsewhere = new Set<string | undefined>();
  for (const launch of allLaunches) {
    if (launch.backendId !== backend.id || launch.orgId !== orgId) {
      targetsElsewhere.add(launch.targetId);
      continue;
    }
    for (const id of [launch.id, launch.targetId, launch.conversationId]) {
      if (id && !launches.has(id)) launches.set(id, launch);
    }
  }

  function findTask(id: string, launch: ConversationLaunch | undefined): KnownTask | undefined {
    if (!launch && targetsElsewhere.has(id)) return undefined;
    return tasks[getStartTaskId(launch?.targetId) ?? getStartTaskId(id) ?? ""];
  }

  return (id, fallback) => {
    const launch = launches.get(id);
    const task = findTask(id, launch);
    const record = conversations[launch?.conversationId ?? task?.conversationId ?? id];

    // Until the conversation has a name, its start task hears of one first.
    const isNamed = record?.title && !isPending(record.generation);
    const generation = isNamed ? record.generation : (task?.generation ?? record?.generation);
    const isLaunching =
      launch && !launch.error && !task && !record && offers(backend, "sandboxes")
        ? now < graceEndOf(launch)
        : false;
    if (isLaunching || now < deadlineOf(generation)) return { title: unnamed, pending: true };

    const isDefault = isDefaultConversationTitle(fallback, id);
    const title =
      generation?.title?.trim() ||
      record?.title ||
      (isDefault ? "" : fallback?.trim()) ||
      task?.title ||
      (launch?.message ?? task?.message ?? "").trim().replace(/\s+/g, " ") ||
      fallback?.trim() ||
      unnamed;
    return { title, pending: false };
  };
}
