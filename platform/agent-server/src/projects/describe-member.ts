/*
 * Turns a conversation's record into the row that the board of its project shows, and converts
 * between pull requests and the one string that a tag holds. Several fields of the row come
 * straight from the tags, so whoever changes a tag changes the board. The reader and the writer of
 * pull requests form a pair: what one writes, the other has to parse.
 */
import type { ProjectConversation, PullRequestReference } from "@velquin/agent-server-client";
import type { Conversation } from "../conversations/conversation.ts";

/** A conversation as the board of its project shows it. */
export function describeMember({ record, updatedAt }: Conversation): ProjectConversation {
  const { info } = record;
  const { ask, resolved, resolvenote, prs, automationid } = info.tags;
  const status = info.execution_status;
  return {
    conversation_id: info.id,
    title: info.title ?? "",
    execution_status: status,
    attention: attentionOf(info),
    resolved: resolved === "user" || resolved === "auto" ? resolved : null,
    resolve_note: resolvenote ?? null,
    turn: status !== "finished" ? null : ask ? "asking" : "finished",
    ask: ask ?? null,
    pull_requests: readPullRequests(prs),
    automation_id: automationid ?? null,
    parent_conversation_id: info.parent_conversation_id,
    created_at: info.created_at,
    updated_at: updatedAt,
  };
}

type Info = Pick<Conversation["info"], "tags" | "execution_status">;

function attentionOf({ tags, execution_status }: Info): ProjectConversation["attention"] {
  // The order decides. A resolved conversation that runs again still gives "resolved", and one
  // with an ask whose status is "error" gives "needs_you", not "asking".
  if (tags.resolved) return "resolved";
  if (execution_status === "running") return "working";
  if (["waiting_for_confirmation", "error", "stuck"].includes(execution_status)) return "needs_you";
  return tags.ask ? "asking" : "idle";
}

/** As tags hold them: "owner/repo#1 owner/repo#2". */
export function readPullRequests(text = ""): PullRequestReference[] {
  // Text that doesn't fit is skipped, not refused: "a/b#1 x c/d#22" gives two references, and no
  // text an empty list.
  return [...text.matchAll(/([^\s/]+)\/([^\s#]+)#(\d+)/g)].map(
    ([, owner = "", repo = "", number]) => ({ owner, repo, number: Number(number) }),
  );
}

export const writePullRequests = (pullRequests: PullRequestReference[]): string =>
  pullRequests.map(({ owner, repo, number }) => `${owner}/${repo}#${number}`).join(" ");
