/*
 * Pins the exact Markdown that actions, observations and ACP calls turn into. Small builders make
 * events with just the fields a case needs, and tables pair each event with its whole expected
 * text. Since the comparison covers the full string, a changed blank line or label fails here too.
 * Single tests cover the JSON fallback, the cut of long lists and the choice of backticks.
 */
import type { AcpToolCallEvent, ActionEvent, ObservationEvent } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { getAcpToolCallDetailsText } from "./acp-details.ts";
import { inlineCodeSpan } from "./details-text.ts";
import { getActionDetailsText, getObservationDetailsText } from "./event-details.ts";

/**
 * Translated texts are expected as their keys, here and for the security risk.
 */
const NO_OUTPUT = "OBSERVATION$COMMAND_NO_OUTPUT";
const parts = (text: string) => [{ type: "text", text }];

/**
 * The risk is LOW unless a case sets it, so the warning line appears only where a case asks for
 * it.
 */
const action = (kind: string, fields: object, risk = "LOW") =>
  ({ action: { kind, ...fields }, security_risk: risk }) as ActionEvent;
/**
 * The cast lets a case leave out the fields that the formatter doesn't need.
 */
const observation = (kind: string, fields: object, tool = "") =>
  ({ tool_name: tool, observation: { kind, ...fields } }) as ObservationEvent;
/**
 * The defaults describe a call that has ended with no content. Given fields come last and replace
 * them.
 */
const acpCall = (fields: object) =>
  ({
    tool_kind: "other",
    status: "completed",
    content: [],
    ...fields,
  }) as object as AcpToolCallEvent;

// The first command holds single backticks, so its span takes two and a space on both sides. The
// click on index 0 makes sure that a zero is shown and not dropped as an empty value.
test.each([
  [
    action("TerminalAction", { command: "echo `date`" }, "HIGH"),
    "Command:\n`` echo `date` ``\n\nSECURITY$HIGH_RISK",
  ],
  [action("FileEditorAction", { command: "view", path: "a.ts", file_text: "x" }), ""],
  [
    action("TaskTrackerAction", {
      command: "plan",
      task_list: [
        { title: "Read", status: "done" },
        { title: "Write", status: "in_progress", notes: "soon" },
      ],
    }),
    "**Command:** `plan`\n\n**Task List (2 items):**\n1. ✅ **[DONE]** Read\n2. 🔄 **[IN PROGRESS]** Write\n   *Notes: soon*",
  ],
  [action("TaskTrackerAction", { command: "plan" }), "**Command:** `plan`\n\n**Task List:** Empty"],
  [
    action("BrowserClickAction", { index: 0, new_tab: true }),
    "**Element Index:** 0\n**New Tab:** Yes",
  ],
  [
    action("GrepAction", { pattern: "a|b", include: "*.ts" }),
    "**Pattern:** `a|b`\n**Include:** `*.ts`",
  ],
])("an action tells what it will do: %#", (event, text) => {
  expect(getActionDetailsText(event)).toBe(text);
});

// An output with three backticks inside needs a fence of four. A truncated search with one match
// counts as "1+", and a failed switch without content falls back to a sentence with the profile
// name.
test.each([
  [observation("TerminalObservation", { content: [] }), `Output:\n\`\`\`sh\n${NO_OUTPUT}\n\`\`\``],
  [
    observation("TerminalObservation", { command: "cat a.md", content: parts("a\n```\nb") }),
    "Command: `cat a.md`\n\nOutput:\n````sh\na\n```\nb\n````",
  ],
  [observation("BrowserObservation", {}), "Browser action completed successfully."],
  [
    observation("GrepObservation", {
      pattern: "x",
      search_path: "src",
      include_pattern: "*.ts",
      matches: ["a.ts:1"],
      truncated: true,
    }),
    "**Pattern:** `x`\n**Search Path:** `src`\n**Include:** `*.ts`\n\n**Matches (1+, truncated):**\n- `a.ts:1`",
  ],
  [
    observation("ClassifyAndSwitchLLMObservation", { model: "large", chosen_class: "hard" }),
    "**Profile:** `large`\n**Reason:** hard",
  ],
  [
    observation("SwitchLLMObservation", { profile_name: "large", is_error: true }),
    "**Error:**\nFailed to switch LLM profile `large`.",
  ],
])("an observation tells what came of it: %#", (event, text) => {
  expect(getObservationDetailsText(event)).toBe(text);
});

test("what has no text of its own shows as JSON, and long lists are cut", () => {
  const secret = observation("ClientToolObservation", {}, "request_secret");
  expect(getObservationDetailsText(secret)).toBe(
    `\`\`\`json\n${JSON.stringify(secret, null, 2)}\n\`\`\``,
  );
  // 500 names are far more than the 1000 characters that are kept. The mark comes on top of them,
  // so the result has 1000 + 14 = 1014 characters.
  const files = Array.from({ length: 500 }, (_, index) => `file-${index}.ts`);
  const text = getObservationDetailsText(observation("GlobObservation", { files }));
  expect(text).toHaveLength(1000 + "...(truncated)".length);
  expect(text).toMatch(/\.\.\.\(truncated\)$/);
});

/**
 * Both texts end with a newline, which must not show as an empty line in the diff.
 */
const diff = { type: "diff", path: "a.ts", old_text: "1\n", new_text: "2\n3\n" };
const diffText = "`a.ts`\n```diff\n- 1\n+ 2\n+ 3\n```";
const textItem = (text: string) => ({ type: "content", content: { type: "text", text } });

// The first two cases differ in is_error: beside a diff, "done" is left out but "refused" is
// shown. The command in progress has no output section, while the completed one says that there
// was none. In the last case the first text is a single block and keeps its language; the second
// holds two blocks and is wrapped whole in four backticks.
test.each([
  [{ content: [diff], raw_input: { path: "a.ts" }, raw_output: "done" }, diffText],
  [
    { content: [diff], is_error: true, raw_output: "refused" },
    `${diffText}\n\n**Error:**\n\`\`\`\nrefused\n\`\`\``,
  ],
  [
    { tool_kind: "execute", raw_input: { command: "ls" } },
    `Command: \`ls\`\n\nOutput:\n\`\`\`\n${NO_OUTPUT}\n\`\`\``,
  ],
  [{ tool_kind: "execute", raw_input: { command: "ls" }, status: "in_progress" }, "Command: `ls`"],
  [
    {
      raw_input: { a: 1 },
      content: [textItem("```ts\nlet a;\n```"), textItem("```\n1\n```\n```\n2\n```")],
    },
    'Input:\n```json\n{\n  "a": 1\n}\n```\n\nOutput:\n```ts\nlet a;\n```\n\n````\n```\n1\n```\n```\n2\n```\n````',
  ],
])("a call of another agent shows its input, changes and output: %#", (fields, text) => {
  expect(getAcpToolCallDetailsText(acpCall(fields))).toBe(text);
});

test("no backtick ends the code that holds it", () => {
  // The longest run inside is two, so three backticks enclose it, and the spaces keep the outer
  // ones apart from those at the edges.
  expect(inlineCodeSpan("`a``b")).toBe("``` `a``b ```");
});
