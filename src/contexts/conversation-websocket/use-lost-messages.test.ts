// @vitest-environment jsdom
import { renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { useLostMessages } from "./use-lost-messages.ts";

test("what a new connection does not know of can be sent again", () => {
  // Must come before the hook sets its timer, or advancing the clock would not reach it.
  vi.useFakeTimers();
  const send = (text: string, progress?: { status: "waiting" }) =>
    usePendingMessageStore
      .getState()
      .enqueuePendingMessage({ conversationId: "c1", mode: "code", text, ...progress });
  const { rerender } = renderHook(({ isReady }) => useLostMessages("c1", "code", isReady), {
    initialProps: { isReady: true },
  });
  send("lost");
  send("still uploading", { status: "waiting" });
  rerender({ isReady: false });
  // The effect runs anew and picks out "lost" alone: the upload isn't `sending`, and the last
  // message is enqueued only afterwards.
  rerender({ isReady: true });
  send("on its way");
  // Well past the 10 seconds of grace, so the last message stays `sending` because it wasn't
  // picked, not for want of time.
  vi.advanceTimersByTime(20_000);
  const { pendingMessages } = usePendingMessageStore.getState();
  expect(pendingMessages.map(({ text, status }) => [text, status])).toEqual([
    ["lost", "error"],
    ["still uploading", "waiting"],
    ["on its way", "sending"],
  ]);
  vi.useRealTimers();
});
