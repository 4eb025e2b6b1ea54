// @vitest-environment jsdom
import type { MessageEvent } from "@velquin/agent-server-client";
import { act, cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { ChatMessageEvent } from "./chat-message-event.tsx";

afterEach(cleanup);

/**
 * The thoughts come in two ways, as a tag inside the text and as separate reasoning, so that the
 * test can find both apart from the answer.
 */
const answer: MessageEvent = {
  id: "answer",
  kind: "MessageEvent",
  source: "agent",
  timestamp: "2026-01-01T10:00:00Z",
  activated_skills: [],
  extended_content: [],
  llm_message: {
    role: "assistant",
    content: [{ type: "text", text: "<think>Which file?</think>It is in notes.md." }],
    reasoning_content: "They ask for a file.",
  },
};

/**
 * The hour makes both the id and the time, so two edits need different hours, and each needs two
 * digits for a valid timestamp.
 */
const edit = (text: string, hour: number) => ({
  id: `edit-${hour}`,
  kind: "MessageEditEvent" as const,
  source: "agent" as const,
  timestamp: `2026-01-01T${hour}:00:00Z`,
  target_event_id: answer.id,
  text,
});

test("an answer keeps its thoughts apart, and says what it was last changed to", async () => {
  render(<ChatMessageEvent event={answer} />);
  expect(screen.getByTestId("agent-message").textContent).toContain("It is in notes.md.");
  // Closed thoughts aren't in the document at all, so this fails if the tag's text is left in the
  // answer.
  expect(screen.queryByText("Which file?")).toBeNull();
  await userEvent.click(screen.getByRole("button", { name: I18nKey.THINKING$EXPAND }));
  expect(screen.getByText("They ask for a file.")).toBeTruthy();
  expect(screen.getByText("Which file?")).toBeTruthy();

  const { addEvent } = useEventStore.getState();
  // The edit of 12 o'clock is added before the one of 11 and still has to win: the time decides,
  // not the order of arrival.
  act(() => [edit("It is in plan.md.", 12), edit("It was in notes.md.", 11)].forEach(addEvent));
  expect(screen.getByText("It is in plan.md.")).toBeTruthy();
  expect(screen.getByText(I18nKey.CHAT_INTERFACE$MESSAGE_EDITED)).toBeTruthy();
});
