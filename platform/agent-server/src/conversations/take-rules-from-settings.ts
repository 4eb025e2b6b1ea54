import type { ConversationContext } from "./conversation-context.ts";
import type { RecordKeeper } from "./conversation-record.ts";

/** What the user wants to be asked, and lets a run take, may have changed since the conversation began. */
export function takeRulesFromSettings(
  conversation: RecordKeeper,
  { settings }: ConversationContext,
): void {
  const { request, hasOwnPolicy } = conversation.record;
  // A planner only writes its plan, and asks nobody.
  if (hasOwnPolicy || "agent" in request) return;
  const rules = settings.runRules();
  conversation.change({
    request: { ...request, ...rules },
    info: { max_budget_per_run: rules.max_budget_per_run ?? null },
  });
}
