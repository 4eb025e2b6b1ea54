// @vitest-environment jsdom
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import {
  openTestConversation,
  readTurn,
} from "#/api/conversation-service/open-test-conversation.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useEventStore } from "#/stores/event-store.ts";
import { useOlderEvents } from "./use-older-events.ts";

/** Opens a conversation of which only the last event is loaded. */
async function openAtItsEnd() {
  const { id } = await openTestConversation({ initialUserMsg: "Hello" });
  const events = await readTurn(id);
  const store = useEventStore.getState();
  store.clearEventsForConversation(id);
  // With `hasMore` set but no page id, the first load has to ask by the timestamp of this one
  // event.
  store.addEvents(events.slice(-1), { nextPageId: null, hasMore: true });
  const { result } = renderTestHook(() => useOlderEvents(id, (addEvents) => act(addEvents)));
  return { events, result };
}

const getLoadedIds = () => [...useEventStore.getState().events].map(({ id }) => id);

test("what happened before is added in its order, until there is no more", async () => {
  const { events, result } = await openAtItsEnd();
  // Repeated because `loadOlder` returns without asking while the conversation's record has not
  // arrived, and because the history may take several pages.
  await vi.waitFor(async () => {
    await act(() => result.current.loadOlder());
    expect(result.current.hasMore).toBe(false);
  });
  expect(getLoadedIds()).toEqual(events.map(({ id }) => id));
  expect(result.current.isLoading).toBe(false);
});

test("a page that comes after another conversation was opened is dropped", async () => {
  const { result } = await openAtItsEnd();
  await vi.waitFor(() => {
    // The promise is left alone so that the loading state can be observed while the request is
    // under way.
    act(() => void result.current.loadOlder());
    expect(result.current.isLoading).toBe(true);
  });
  // Only the store changes its conversation here; the hook keeps its old id. So it is the
  // comparison with the store in `loadOlder` that drops the page, not the effect that resets on a
  // new id.
  act(() => useEventStore.getState().clearEventsForConversation("another"));
  await vi.waitFor(() => expect(result.current.isLoading).toBe(false));
  expect(getLoadedIds()).toEqual([]);
});
