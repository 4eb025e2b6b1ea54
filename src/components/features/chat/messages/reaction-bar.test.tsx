// @vitest-environment jsdom
import { act, cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import type { ConversationEvent } from "@velquin/agent-server-client";
import { afterEach, expect, test, vi } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import {
  openTestConversation,
  readTurn,
} from "#/api/conversation-service/open-test-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { MessageOffersContext } from "./message-offers.ts";
import { ReactionBar } from "./reaction-bar.tsx";

// The event store outlives a test, so events left in it could count in the next one. The bar is
// unmounted first, so it doesn't render again when the store is emptied.
afterEach(() => {
  cleanup();
  useEventStore.getState().clearEventsForConversation(null);
});

/**
 * The id is made of the arguments, so two calls with the same ones give the same event id. A
 * removal is stamped one second later, 10:00:01 against 10:00:00.
 */
const react = (emoji: string, source: "user" | "agent", removed = false): ConversationEvent => ({
  kind: "ReactionEvent",
  id: `${emoji} ${source} ${removed}`,
  timestamp: `2026-01-01T10:00:0${Number(removed)}Z`,
  source,
  target_event_id: "message",
  emoji,
  removed,
});

// The chips follow the order of the emoji table, not of the events: the heart comes first in the
// second case but is drawn last. Within a label the agent stands before the user.
test.each([
  [
    "one that was taken back",
    [react("eyes", "agent"), react("+1", "user"), react("eyes", "agent", true)],
    [`👍 ${I18nKey.CHAT_INTERFACE$REACTED_BY_YOU}`],
  ],
  [
    "those of both in their order",
    [react("heart", "user"), react("+1", "user"), react("+1", "agent")],
    [
      `👍 ${I18nKey.CHAT_INTERFACE$REACTED_BY_AGENT} · ${I18nKey.CHAT_INTERFACE$REACTED_BY_YOU}`,
      `❤️ ${I18nKey.CHAT_INTERFACE$REACTED_BY_YOU}`,
    ],
  ],
  ["an unknown one", [react("x,+1", "user")], []],
])("the reactions that stand: %s", (_, events, labels) => {
  useEventStore.getState().addEvents(events);
  // The message is the user's and no context is given, so there is no button for adding, and the
  // buttons found are the chips alone.
  render(<ReactionBar eventId="message" author="user" />);
  const buttons = screen.queryAllByRole("button");
  expect(buttons.map((button) => button.getAttribute("aria-label"))).toEqual(labels);
});

test("a reaction shows at once, and goes again when the server doesn't take it", async () => {
  const { id } = await openTestConversation({ initialUserMsg: "Hello" });
  const answer = (await readTurn(id)).findLast(({ kind }) => kind === "MessageEvent");
  const user = userEvent.setup();
  render(
    <MessageOffersContext value={{ reactsIn: id }}>
      <ReactionBar eventId={answer?.id ?? ""} author="agent" />
    </MessageOffersContext>,
  );
  const add = screen.getByRole("button", { name: I18nKey.CHAT_INTERFACE$ADD_REACTION });
  // Polls the stored turn until it has exactly one reaction: matching against an array also checks
  // its length.
  const isStored = () =>
    vi.waitFor(async () => {
      const events = (await readTurn(id)).filter(({ kind }) => kind === "ReactionEvent");
      expect(events).toMatchObject([{ emoji: "tada", source: "user", removed: false }]);
      return events;
    });

  await user.click(add);
  // Opening the picker moves the focus to its first emoji, and choosing one gives it back to the
  // button.
  expect(document.activeElement?.textContent).toBe("👀");
  await user.click(screen.getByRole("button", { name: "🎉" }));
  expect(document.activeElement).toBe(add);
  const getOwn = () => screen.queryByRole("button", { pressed: true });
  expect(getOwn()?.textContent).toBe("🎉");
  const stored = await isStored();
  // With the event in the store, the chip rests on the event instead of the local choice, and must
  // look the same.
  act(() => useEventStore.getState().addEvents(stored));
  expect(getOwn()?.textContent).toBe("🎉");

  // Without a backend the next request fails, so taking the reaction back has to be undone.
  setRegisteredBackends(() => []);
  await user.click(getOwn() ?? add);
  // The chip is gone while the removal is pending. It must return and also be free again, which
  // comes last.
  await vi.waitFor(() => expect(getOwn()?.ariaDisabled).toBe("false"));
  expect(getOwn()?.textContent).toBe("🎉");
});
