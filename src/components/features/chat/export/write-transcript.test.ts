// @vitest-environment jsdom
import MarkdownIt from "markdown-it";
import { expect, test } from "vitest";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { writeTranscriptHtml } from "./write-transcript-html.ts";
import { writeTranscriptMarkdown } from "./write-transcript-markdown.ts";

/**
 * Two ways for markup to run: an image whose failed load calls its handler, and a script element.
 * The same text goes into a message, the title, the model, a tool's summary and a tool's output,
 * so one leak in any of these places fails the tests.
 */
const SCRIPT = "<img src=x onerror=alert(1)><script>alert(2)</script>";
/**
 * Links written to slip past an escape: with nested brackets, with a backslash before the bracket
 * or the colon, and as a reference whose definition sits in a list item. The user's message joins
 * them with blank lines, so that Markdown reads each as a block of its own.
 */
const LINKS = [
  "[go](javascript:alert(3))",
  "[a[b]](JavaScript:alert(3))",
  String.raw`[a\](javascript:alert(3))`,
  String.raw`[a\\](javascript\:alert(3))`,
  "- [ref]: data:text/html,x",
  "[ref]",
];
/**
 * The line break in the title has to become a space, or in Markdown the heading would end at "Two"
 * and the rest would be a paragraph.
 */
const options = {
  includeToolDetails: true,
  includeTimestamps: true,
  title: `Two\nlines ![x](http://host) ${SCRIPT}`,
  model: SCRIPT,
};

const say = (source: string, text: string) => ({
  kind: "MessageEvent",
  source,
  llm_message: { role: source, content: [{ type: "text", text }] },
});
/**
 * The spread comes after the default id, so the terminal call keeps the id "call", to which the
 * observation's `action_id` points. The index is the last digit of the seconds, which leaves room
 * for ten events at most.
 */
const events = [
  say("user", `${SCRIPT} ${LINKS.join("\n\n")}`),
  {
    kind: "ActionEvent",
    source: "agent",
    tool_name: "SwitchLLMTool",
    tool_call_id: "switch",
    action: { kind: "SwitchLLMAction" },
    thought: [],
    thinking_blocks: [],
    reasoning_content: "This is easy.",
  },
  {
    id: "call",
    kind: "ActionEvent",
    source: "agent",
    tool_name: "terminal",
    tool_call_id: "call",
    summary: SCRIPT,
    action: { kind: "TerminalAction", command: "cat notes" },
    thought: [{ type: "text", text: "Let me look." }],
    thinking_blocks: [],
    reasoning_content: "Notes first.",
  },
  {
    kind: "ObservationEvent",
    source: "environment",
    action_id: "call",
    tool_name: "terminal",
    tool_call_id: "call",
    observation: {
      kind: "TerminalObservation",
      content: [{ type: "text", text: `\`\`\`\n${SCRIPT}` }],
      is_error: false,
    },
  },
  say("agent", "Done:\n```js\ncut off"),
].map((event, index) => ({
  id: `event-${index}`,
  timestamp: `2026-05-01T10:00:0${index}`,
  ...event,
})) as unknown as ConversationEvent[];

// Five events give four texts: the observation has no section content of its own, and its output
// is looked for in the details. Reasoning and thought of one action are joined by a blank line.
test("a transcript has all that was said and done, and nothing in it runs", () => {
  const page = new DOMParser().parseFromString(writeTranscriptHtml(events, options), "text/html");
  expect(page.querySelectorAll("script, img, a, iframe, [onerror]")).toHaveLength(0);
  expect(page.title).toBe(`Two lines ![x](http://host) ${SCRIPT}`);
  const texts = [...page.querySelectorAll("section .content")].map((part) => part.textContent);
  expect(texts).toEqual([
    expect.stringContaining(SCRIPT),
    "This is easy.",
    "Notes first.\n\nLet me look.",
    "Done:\n```js\ncut off",
  ]);
  expect(page.querySelector("details pre")?.textContent).toContain(SCRIPT);
  // The event's time names no zone, and is expected to come out as the same hour in UTC.
  expect(page.querySelector("time")?.textContent).toBe("2026-05-01T10:00:00.000Z");
});

test("in Markdown no markup, dangerous link or fence of the conversation takes effect", () => {
  const text = writeTranscriptMarkdown(events, options);
  // The tool's output has a fence of three backticks, so the one around it needs four. Splitting
  // there parts the conversation's prose from the raw output.
  const [outside = "", inside = ""] = text.split("````text");
  expect(outside).toContain(String.raw`# Two lines !\[x\](http://host) &lt;img`);
  expect(outside).not.toContain("<script");
  const renderer = new MarkdownIt();
  // By default markdown-it refuses `javascript:` links and leaves them as text. Without that check
  // a link counts as harmless only if the writer has escaped it.
  renderer.validateLink = () => true;
  expect(renderer.render(outside)).not.toMatch(/<a |<img/);
  expect(inside).toContain(SCRIPT);
  // The agent's last message opens a code fence and never closes it: the writer has to add the
  // closing line.
  expect(inside).toMatch(
    /````\n\n<\/details>\n\n## .*\n\n<sub>.*<\/sub>\n\nDone:\n```js\ncut off\n```\n$/,
  );
});

// Both writers get the same events as before, so whatever is gone is gone because of the two
// options.
test("without details and times only the story is left", () => {
  const brief = { ...options, includeToolDetails: false, includeTimestamps: false };
  expect(writeTranscriptMarkdown(events, brief)).not.toMatch(/<sub>|<br>|<details>/);
  expect(writeTranscriptHtml(events, brief)).not.toMatch(/<time|<pre>/);
});
