/*
 * Turns automations and runs from the store into the objects that are answered. Fields that are
 * undefined vanish once written as JSON, while null ones stay.
 */
import type { Automation } from "./store/automation.ts";
import type { Run } from "./store/run.ts";

export const toAutomationAnswer = (automation: Automation) => ({
  ...automation,
  timezone:
    automation.trigger.type === "cron" ? (automation.trigger.timezone ?? undefined) : undefined,
});

/**
 * Runs of other programs have null details, hence the careful reads. One without a start shows
 * when it was created.
 */
export const toRunAnswer = ({ details, ...run }: Run) => ({
  id: run.id,
  automation_id: run.automationId,
  status: run.status,
  conversation_id: run.conversationId,
  bash_command_id: run.commandId,
  sandbox_id: run.sandboxId,
  // What it was at last would read as if it still were.
  current_phase: (run.completedAt === null && details?.phase) || null,
  error_detail: run.error,
  status_detail: details?.statusDetail,
  cost: run.cost ?? undefined,
  created_at: run.createdAt,
  started_at: run.startedAt ?? run.createdAt,
  completed_at: run.completedAt,
  run_metadata:
    details?.finishResponse === undefined
      ? undefined
      : { finish_tool_response: details.finishResponse },
});
