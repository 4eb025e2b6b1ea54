// @vitest-environment jsdom
import type { Terminal } from "@xterm/xterm";
import { expect, test, vi } from "vitest";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { createReplay, createTerminal } from "./terminal-replay.ts";

const run = (command: string) =>
  ({
    kind: "ActionEvent",
    source: "agent",
    tool_name: "terminal",
    tool_call_id: "call",
    action: { kind: "TerminalAction", command },
  }) as object as ConversationEvent;

/**
 * Each text becomes a content item of its own, so one observation can consist of several pieces.
 */
const print = (...texts: string[]) =>
  ({
    kind: "ObservationEvent",
    source: "environment",
    action_id: "run",
    observation: {
      kind: "TerminalObservation",
      content: texts.map((text) => ({ type: "text", text })),
    },
  }) as object as ConversationEvent;

/** All that the terminal holds, once it has read what was written. */
async function readLines(terminal: Terminal): Promise<string[]> {
  // xterm reads what is written later, in order. The callback of an empty write therefore runs
  // once all earlier writes are done.
  await new Promise<void>((resolve) => terminal.write("", resolve));
  const { active } = terminal.buffer;
  const lines = Array.from({ length: active.length }, (_, index) =>
    active.getLine(index)?.translateToString(true),
  );
  // Drops the blank rows below the text, so that tests needn't know the height of the screen.
  return lines.join("\n").trimEnd().split("\n");
}

test("shows commands behind a prompt and what they print below, without what shells add", async () => {
  const terminal = createTerminal();
  createReplay(terminal)([
    run("ls\n"),
    print("a\nb", "c\n"),
    run(""),
    print("now\n[Python Interpreter: /usr/bin/python]"),
    print("[Python Interpreter: open"),
  ]);
  // The pieces `a\nb` and `c\n` end up on separate lines. The empty command gets no line of its
  // own: what is printed next stands behind its prompt as `$ now`. The complete interpreter line
  // is dropped, the one without a closing bracket stays.
  expect(await readLines(terminal)).toEqual([
    "$ ls",
    "a",
    "b",
    "c",
    "$ now",
    "[Python Interpreter: open",
  ]);
});

test("adds what is new, and begins anew when older events come in front", async () => {
  const terminal = createTerminal();
  const show = createReplay(terminal);
  const [first, second, third] = [run("first"), run("second"), run("third")];
  show([second]);
  // The spy comes after the first call, so it counts only what the later ones do.
  const reset = vi.spyOn(terminal, "reset");
  show([second, third]);
  expect(await readLines(terminal)).toEqual(["$ second", "$ third"]);
  // A reset would run in a write callback, so this proves something only after readLines has
  // waited for the queue.
  expect(reset).not.toHaveBeenCalled();
  // Now `first` stands where `second` was, so the list no longer begins with what was written, and
  // all three are written anew.
  show([first, second, third]);
  expect(await readLines(terminal)).toEqual(["$ first", "$ second", "$ third"]);
});

test("writes no more than the terminal can keep, and that whole", async () => {
  const terminal = createTerminal();
  const numbers = Array.from({ length: 30_000 }, (_, index) => `line ${index}`);
  // The 30,000 lines exceed the scrollback of 10,000, and the 6,000,000 characters exceed the
  // limit of 5,000,000 for text.
  createReplay(terminal)([
    run("old"),
    print(numbers.join("\n")),
    print("x".repeat(6_000_000)),
    run("new"),
  ]);
  const lines = await readLines(terminal);
  expect(lines.at(-1)).toBe("$ new");
  // Below it, there is an empty one.
  expect(lines).toHaveLength(terminal.buffer.active.length - 1);
  // A new replay has written nothing yet, so it adds to the same terminal without a reset.
  createReplay(terminal)([print(numbers.join("\n"))]);
  const next = await readLines(terminal);
  expect(next.slice(-2)).toEqual(["line 29998", "line 29999"]);
  expect(next[1]).toBe(`line ${30_000 - next.length + 1}`);
});

test.each([
  ["titles", "\u001B]0;Pay here\u0007\u001B]2;Pay here\u001B\\"],
  ["the clipboard", "\u001B]52;c;cm0gLXJmIC8=\u0007"],
  [
    "questions to the terminal",
    "\u001B[c\u001B[6n\u001B[?2026$p\u001B]11;?\u0007\u001BP$qm\u001B\\",
  ],
  ["an unfinished command", "\u001B]0;"],
  ["a reset", "\u001Bc"],
  ["clearing all", "\u001B[H\u001B[2J\u001B[3J"],
  ["a second screen", "\u001B[?1049h"],
  [
    "endless repetitions",
    `x${["b", "L", "M", "S", "T", "I", "Z"].map((final) => `\u001B[2147483647${final}`).join("")}`,
  ],
  ["leaving a second screen", "\u001B[?1049l"],
  ["lines that don't wrap, in another alphabet", "\u001B[?7l\u001B(0"],
])("%s change neither the page nor what stands there", async (_name, sequence) => {
  const terminal = createTerminal();
  // Collects new titles and whatever the terminal would send as an answer, so an empty list means
  // that the sequence had no effect outside.
  const effects: string[] = [];
  terminal.onTitleChange((title) => effects.push(title));
  terminal.onData((data) => effects.push(data));
  terminal.onBinary((data) => effects.push(data));
  createReplay(terminal)([run("before"), print(`${sequence}shown`), run("after")]);
  // Sequences may leave blank rows or swallow `shown`, as the unfinished title does, so only the
  // commands before and after are compared. That `$ after` appears shows that the next text starts
  // afresh.
  const lines = (await readLines(terminal)).filter(Boolean);
  expect([lines[0], lines.at(-1)]).toEqual(["$ before", "$ after"]);
  expect(effects).toEqual([]);
  // A second screen would make this `alternate` and hide the lines above.
  expect(terminal.buffer.active.type).toBe("normal");
});

test("a link shows its text only", async () => {
  const terminal = createTerminal();
  // The sequence around the word carries the address, which must not turn up in the text.
  createReplay(terminal)([print("\u001B]8;;https://example.com\u0007docs\u001B]8;;\u0007")]);
  expect(await readLines(terminal)).toEqual(["docs"]);
});
