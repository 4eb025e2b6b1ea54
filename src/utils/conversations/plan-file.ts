/*
 * Builds and recognises the path of a plan, and finds the conversation that writes it through a
 * tag holding its parent's id.
 */
import type { AppConversation } from "#/types/app-conversation.ts";
import { LOCAL_PLANNER_PARENT_TAG_KEY } from "./conversation-tags.ts";

type MaybeId = string | null | undefined;
type TaggedConversation = Pick<AppConversation, "id" | "tags">;

/** Below the directory that a conversation works in. */
export const PLAN_RELATIVE_PATH = ".agents_tmp/PLAN.md";

export function buildPlanPath(workingDir: string): string {
  return `${workingDir.replace(/\/+$/, "")}/${PLAN_RELATIVE_PATH}`;
}

/**
 * The whole last segment has to match, in any case and after either separator: "C:\app\plan.MD"
 * passes, "MY-PLAN.md" doesn't.
 */
export function isPlanFilePath(path: string | null | undefined): boolean {
  return /(^|[/\\])plan\.md$/i.test(path ?? "");
}

/** Only the tag tells: a conversation has children of other kinds, too. */
export function isPlannerConversationOf(
  conversation: Pick<AppConversation, "tags"> | null | undefined,
  parentId: string,
): boolean {
  return conversation?.tags?.[LOCAL_PLANNER_PARENT_TAG_KEY] === parentId;
}

export function findPlannerConversationId(
  conversations: (TaggedConversation | null)[] | null | undefined,
  parentId: MaybeId,
): string | null {
  // Without this, an undefined parent would equal the missing tag of any untagged conversation.
  if (!parentId) return null;
  const isPlanner = (candidate: TaggedConversation | null) =>
    isPlannerConversationOf(candidate, parentId);
  return conversations?.find(isPlanner)?.id ?? null;
}
