import type { QueryClient } from "@tanstack/react-query";
import type { AppConversation } from "#/types/app-conversation.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import {
  isActionEvent,
  isPlanningFileEditorObservation,
} from "#/utils/conversations/event-guards.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { isPlanFilePath } from "#/utils/conversations/plan-file.ts";
import { invalidateQueriesForAction } from "./invalidate-queries-for-action.ts";
import { runSharedEventEffects } from "./shared-event-effects.ts";

type PlanningEventContext = {
  /** The conversation that is planned for. */
  conversationId: string | null;
  planningConversation: Pick<AppConversation, "id"> | null;
  planningConversationId: string | null;
  /** Each opening of the page replays this conversation from its start. */
  isReplay: boolean;
  readPlan: (path: string | undefined, planningConversationId: string) => void;
  queryClient: QueryClient;
};

/** What follows from an event of the planning conversation that was not in the store before. */
export function runPlanningEventEffects(
  event: ConversationEvent,
  context: PlanningEventContext,
): void {
  const { conversationId, planningConversation, isReplay, queryClient } = context;
  runSharedEventEffects(event, {
    conversationId,
    sourceConversationId: context.planningConversationId,
    sourcePrefix: "planning_",
    isReplay,
  });
  if (!planningConversation) return;

  if (isActionEvent(event)) invalidateQueriesForAction(event, planningConversation.id, queryClient);
  if (!isPlanningFileEditorObservation(event)) return;
  const path = ofType("string", event.observation.path);
  if (!path || !isPlanFilePath(path)) return;
  // An agent may name the plan from where it works, which is where a plan is looked for anyway.
  const isAbsolute = /^([a-z]:)?[/\\]/i.test(path);
  context.readPlan(isAbsolute ? path : undefined, planningConversation.id);
}
