// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import type { UiEvent } from "#/types/conversation-event.ts";
import { EventMessage } from "./event-message.tsx";

// Without this, a tree left mounted by one test could be found by the screen queries of the next.
afterEach(cleanup);

test("a long answer stands as it is when its last word has come", () => {
  const text = Array.from({ length: 300 }, (_, index) => `Paragraph ${index} of a report.`);
  const common = { id: "answer", source: "agent", timestamp: "2026-01-01T10:00:00Z" } as const;
  // The stream holds paragraphs 0 to 49 and the finished message all 300, under one id, so
  // paragraph 40 is in both.
  const streamed: UiEvent = {
    ...common,
    kind: "StreamingDeltaEvent",
    content: text.slice(0, 50).join("\n\n"),
    reasoning_content: null,
  };
  const finished: UiEvent = {
    ...common,
    kind: "MessageEvent",
    activated_skills: [],
    extended_content: [],
    llm_message: { role: "assistant", content: [{ type: "text", text: text.join("\n\n") }] },
  };
  const { rerender } = render(<EventMessage event={streamed} isLastMessage />);
  const shown = screen.getByText(/^Paragraph 40 /);
  rerender(<EventMessage event={finished} isLastMessage />);
  // toBe compares the DOM node itself: a remount would fail here even with equal text.
  expect(screen.getByText(/^Paragraph 40 /)).toBe(shown);
});
