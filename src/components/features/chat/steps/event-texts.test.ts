/*
 * Checks the small helpers behind the steps of the chat: splitting off thoughts, result status,
 * relative times and the step made of activated skills. Each case feeds plain data to a function
 * and compares what comes back, without rendering. Events are cast from objects that hold little
 * more than the fields under test.
 */
import type { MessageEvent, ObservationEvent } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { getObservationResultStatus } from "./event-status.ts";
import { splitThinkTag } from "./event-texts.ts";
import { formatRelativeTime, parseEventTimestamp } from "./event-timestamps.ts";
import { createSkillReadyEvent } from "./skill-ready.ts";

// An unclosed tag counts as reasoning only while the text is streaming; afterwards the text comes
// back untouched, as it does when the tag is not at the beginning.
test.each([
  ["\n\n<think>why</think>\nBecause", false, { reasoning: "why", message: "Because" }],
  ["<think>why ", true, { reasoning: "why", message: "" }],
  ["<think>why ", false, { reasoning: "", message: "<think>why " }],
  [" Because <think>", true, { reasoning: "", message: " Because <think>" }],
])("%j splits into thoughts and message", (text, isStreaming, parts) => {
  expect(splitThinkTag(text, isStreaming)).toEqual(parts);
});

// The two rows with exit code 2 differ in kind alone: the older kind fails by its code, the newer
// one would need is_error as well.
test.each([
  ["ExecuteBashObservation", { exit_code: 0 }, "success"],
  ["ExecuteBashObservation", { exit_code: 2 }, "error"],
  ["ExecuteBashObservation", { metadata: { exit_code: -1 } }, "timeout"],
  ["TerminalObservation", { exit_code: 0, timeout: true }, "timeout"],
  ["TerminalObservation", { exit_code: 2 }, "success"],
  ["TerminalObservation", { exit_code: null, metadata: { exit_code: -1 } }, "timeout"],
  ["TaskObservation", { status: "failed" }, "error"],
])("%s %j counts as %s", (kind, fields, status) => {
  const event = { observation: { kind, ...fields } } as object as ObservationEvent;
  expect(getObservationResultStatus(event)).toBe(status);
});

// 12:00:30 is still ahead of noon and reads as now. 12:59 at +02:00 is 10:59 UTC, 61 minutes ago,
// which rounds down to one hour. March 2 is eight days back, past the limit of a week, so it gets
// a date.
test.each([
  ["2026-03-10T11:59:01", "now"],
  ["2026-03-10T12:00:30Z", "now"],
  ["2026-03-10T12:59:00+02:00", "1 hour ago"],
  ["2026-03-09T11:00:00", "1 day ago"],
  ["2026-03-02T12:00:00", "Mar 2"],
  ["2025-12-31T12:00:00", "Dec 31, 2025"],
  ["soon", null],
  ["", null],
])("at noon %j reads %j", (timestamp, text) => {
  // A fixed `now` keeps the expected ages independent of the clock.
  const noon = new Date("2026-03-10T12:00:00Z");
  expect(formatRelativeTime(timestamp, "en", "now", noon)).toBe(text);
});

test("a time without a zone is one of UTC", () => {
  expect(parseEventTimestamp("2026-03-10T12:00:00.5")?.toISOString()).toBe(
    "2026-03-10T12:00:00.500Z",
  );
});

// A skill without content stays in the list as a bare name. Without any skill the text goes under
// the other heading, with a numbered name in place of the skill's.
test.each([
  [
    ["a", "b"],
    [
      { name: "a", content: "one" },
      { name: "b", content: "" },
    ],
    "\n\n**Triggered Skill Knowledge:**\n\n- **a**\n\none\n\n- **b**",
  ],
  [[], [{ name: "Extended Content 1", content: "one" }], "\n\n**Extended Content:**\n\none"],
])("the knowledge of the skills %j becomes a step", (skills, items, content) => {
  // The second part holds nothing but tags and spaces, in mixed case, so it must give skill b an
  // empty content and add no item of its own in the other row.
  const message = {
    id: "m",
    activated_skills: skills,
    extended_content: [
      { type: "text", text: "<EXTRA_INFO>\none" },
      { type: "text", text: "</extra_info> <EXTRA_INFO> </EXTRA_INFO>" },
    ],
  } as object as MessageEvent;
  expect(createSkillReadyEvent(message)).toMatchObject({
    id: "m-skill-ready",
    _skillReadyItems: items,
    _skillReadyContent: content,
  });
});
