/*
 * Walks through one chain of openings to show that events are kept per conversation and scope, and
 * for the last three left.
 */
import { expect, test } from "vitest";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { useEventStore } from "./event-store.ts";
import { openConversation } from "./open-conversation.ts";

test("who comes back finds the conversation as he left it, if that was not long ago", () => {
  const see = (id: string) =>
    useEventStore.getState().addEvent({ id, timestamp: id } as ConversationEvent);
  const openAndList = (id: string, scope = "local") => {
    openConversation(id, scope);
    return [...useEventStore.getState().events].map((event) => event.id);
  };
  expect(openAndList("a")).toEqual([]);
  see("1");
  expect(openAndList("b")).toEqual([]);
  expect(openAndList("a", "cloud")).toEqual([]);
  expect(openAndList("a")).toEqual(["1"]);
  see("2");
  expect([...useEventStore.getState().uiEvents]).toHaveLength(2);
  // Leaves a, c and d as the three kept, so "a" is just still among them.
  for (const other of ["c", "d", "e"]) openAndList(other);
  expect(openAndList("a")).toEqual(["1", "2"]);
  // Leaving "h" for "i" makes "a" the oldest of four, and it is dropped.
  for (const other of ["f", "g", "h", "i"]) openAndList(other);
  expect(openAndList("a")).toEqual([]);
});
