// @vitest-environment jsdom
import { waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import type { AppConversation } from "#/types/app-conversation.ts";
import { isPinned } from "#/utils/conversations/conversation-tag-flags.ts";
import { useRememberedPins } from "./use-remembered-pins.ts";

const { batchGetAppConversations, updateConversationTagFlags } = AgentServerConversationService;

/** The ids of the pinned ones, as a window shows them whose pages hold only these conversations. */
function openWindow(items: AppConversation[]) {
  const pages = [{ items, next_page_id: null }];
  const { result, unmount } = renderTestHook(() => useRememberedPins(pages));
  const pins = () => result.current?.flatMap((page) => page.items.filter(isPinned));
  return { pins: () => pins()?.map(({ id }) => id), close: unmount };
}

test("a pin stays in sight where its conversation isn't loaded, until somebody takes it away", async () => {
  const { id, backend } = await openTestConversation();
  await updateConversationTagFlags(id, { pinned: true });
  const [conversation] = await batchGetAppConversations([id]);
  if (!conversation) throw new Error("The conversation is gone.");
  // The copy keeps the pinned tag, so it counts as a second pin.
  const newer = { ...conversation, id: "newer" };

  // This window is opened only to see the pin and remember it in the browser's storage.
  openWindow([conversation]).close();
  setRegisteredBackends(() => [{ ...backend, id: "elsewhere" }]);
  // The same id without its tag would make the browser forget the pin, but the storage key has the
  // backend's id in it, so the first backend's pins stay.
  openWindow([{ ...conversation, tags: {} }]).close();
  setRegisteredBackends(() => [backend]);
  const next = openWindow([newer]);
  // The pin that isn't loaded is read by its id and comes after the loaded pages.
  await waitFor(() => expect(next.pins()).toEqual(["newer", id]));
  next.close();

  // No window is open now, so the storage still names this conversation when the next one opens.
  await updateConversationTagFlags(id, { pinned: false });
  const last = openWindow([newer]);
  // The storage held both ids. Once the server's answer shows the older one without its tag, only
  // "newer" is left. Waiting for that matters: the pins alone could look right before any answer
  // has come.
  await waitFor(() => expect(Object.values(localStorage)).toContain('["newer"]'));
  expect(last.pins()).toEqual(["newer"]);
});
