import { introductionEvent } from "../acp/introduce.ts";
import { endOpenCalls } from "../acp/tool-calls.ts";
import { goalUpdate } from "../agent/goal-update.ts";
import { lastGoal, lastState } from "../agent/last-state.ts";
import { closeUnfinishedActions } from "../agent/perform-action.ts";
import { systemPromptEvent } from "../agent/system-prompt.ts";
import type { ConversationContext } from "./conversation-context.ts";
import type { RecordKeeper } from "./conversation-record.ts";
import type { EventFeed } from "./event-feed.ts";
import { openSession } from "./open-session.ts";
import { stateUpdate } from "./state-update.ts";

/**
 * Gives a history its beginning, and an end to everything that this server's last process, or a cut
 * through the history, has left open: clients would wait for it.
 */
export async function settleHistory(
  conversation: RecordKeeper,
  feed: EventFeed,
  context: ConversationContext,
): Promise<void> {
  const openOwnSession = () =>
    openSession(conversation, feed, context, {
      signal: new AbortController().signal,
      waitForConfirmation: () => Promise.resolve(false),
    });
  if (feed.events.length === 0) {
    const session = openOwnSession();
    const isExternal = conversation.record.info.agent.kind === "ACPAgent";
    feed.append(
      isExternal
        ? await introductionEvent(session, conversation.folder)
        : await systemPromptEvent(session),
    );
  }
  const { firstMessage } = conversation.record;
  const hasBegun = feed.events.some(({ kind }) => kind === "MessageEvent");
  if (firstMessage && !hasBegun) await openOwnSession().append(firstMessage);
  const status = conversation.record.info.execution_status;
  if (status !== "waiting_for_confirmation") {
    // Not a whole session: what the agent needs may be missing, and its history is still there to read.
    await closeUnfinishedActions({
      history: () => feed.events,
      append: async (event) => feed.append(event),
    });
  }
  for (const call of endOpenCalls(feed.events)) feed.append(call);

  const goal = lastGoal(feed.events);
  if (goal?.status === "running") feed.append(goalUpdate({ ...goal, status: "interrupted" }));

  if ((lastState(feed.events, "execution_status") ?? "idle") !== status) {
    feed.append(stateUpdate("execution_status", status));
  }
}
