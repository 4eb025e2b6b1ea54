/*
 * Checks the text of the prompt whole for one failed run, then by parts for the choice and cutting
 * of the error output.
 */
import { expect, test } from "vitest";
import { buildDebugAutomationPrompt } from "./build-debug-prompt.ts";

/**
 * The blank default prompt is trimmed to nothing, which leaves out the section on the task.
 */
const ask = (stderr: string, error_detail: string | null = null, prompt: string | null = " ") =>
  buildDebugAutomationPrompt({ id: "r1", error_detail }, { name: " Import ", prompt }, stderr);

test("an agent is told what failed and what it was for", () => {
  expect(ask("no file\n", "exit 1", "Import the orders.\n")).toBe(
    `The scheduled automation "Import" failed during a run. Please investigate the error and fix the root cause.

What the automation was set up to do:
Import the orders.

Error output from the failed run (run r1):
no file

Please diagnose why it failed and propose or implement a fix.`,
  );
});

// 4,000 characters pass uncut; at 4,001 the marker appears and 4,000 are kept.
test.each([
  ["the error detail without an output", ask(" ", "exit 1"), "(run r1):\nexit 1\n"],
  ["that there is nothing", ask(""), "\nNo error output was captured for this run.\n"],
  ["4,000 characters", ask("x".repeat(4000)), `:\n${"x".repeat(4000)}\n`],
  ["the end of more", ask("x".repeat(4001)), `:\n…(truncated)…\n${"x".repeat(4000)}\n`],
])("it gets %s", (_case, prompt, part) => {
  expect(prompt).toContain(part);
  expect(prompt).not.toContain("was set up to do");
});
