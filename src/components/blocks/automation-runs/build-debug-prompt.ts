import type { Automation, AutomationRun } from "#/types/automation.ts";

/** The end of an error output tells most. */
const MAX_OUTPUT_LENGTH = 4000;

function readErrorOutput(stderr: string, errorDetail: string | null | undefined): string {
  const output = stderr.trim() || errorDetail?.trim();
  if (!output) return "No error output was captured for this run.";
  return output.length > MAX_OUTPUT_LENGTH
    ? `…(truncated)…\n${output.slice(-MAX_OUTPUT_LENGTH)}`
    : output;
}

/** Asks an agent to find out why a run has failed. In English, like all that agents are told. */
export function buildDebugAutomationPrompt(
  run: Pick<AutomationRun, "id" | "error_detail">,
  automation: Pick<Automation, "name" | "prompt">,
  stderr: string,
): string {
  const name = automation.name.trim();
  const subject = name ? `The scheduled automation "${name}"` : "A scheduled automation";
  const task = automation.prompt?.trim();
  return [
    `${subject} failed during a run. Please investigate the error and fix the root cause.`,
    ...(task ? ["", "What the automation was set up to do:", task] : []),
    "",
    `Error output from the failed run (run ${run.id}):`,
    readErrorOutput(stderr, run.error_detail),
    "",
    "Please diagnose why it failed and propose or implement a fix.",
  ].join("\n");
}
