// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { useRef } from "react";
import { afterEach, beforeEach, expect, test } from "vitest";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import {
  getConversationDraftRevision,
  getConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";
import { useComposerInput } from "./use-composer-input.ts";

// Conversation ids such as "c1" are used again from test to test, so each one has to begin without
// drafts. The draft of the home page is in sessionStorage and is not reached by this.
beforeEach(() => localStorage.clear());
// Unmounting also writes a draft that still waits for its pause, which the clearing before the
// next test then removes.
afterEach(cleanup);

/**
 * Good for calling actions only: its fields stay as they were when it was read, so the tests call
 * getState() again to see what changed.
 */
const store = useConversationStore.getState();
const readDraft = (conversationId: string) => getConversationState(conversationId).draftMessage;

function TextBox() {
  const inputRef = useRef<HTMLTextAreaElement>(null);
  const { saveDraft } = useComposerInput(inputRef, { persistDraft: true, onPlaced() {} });
  return <textarea ref={inputRef} onInput={() => saveDraft()} />;
}

/**
 * A change of conversation renders the same text box again instead of mounting a new one. The hook
 * can therefore compare the id it came from with the new one.
 */
function openComposer(firstId: string | null) {
  const inConversation = (conversationId: string | null) => (
    <NavigationProvider
      value={{ conversationId, currentPath: "/", isNavigating: false, navigate() {} }}
    >
      <TextBox />
    </NavigationProvider>
  );
  const { rerender } = render(inConversation(firstId));
  const box = screen.getByRole<HTMLTextAreaElement>("textbox");
  return {
    box,
    // Replaces the whole value, as if the box had been emptied first.
    type: (value: string) => fireEvent.input(box, { target: { value } }),
    open: (conversationId: string | null) => rerender(inConversation(conversationId)),
  };
}

// Neither draft has waited out its 500 ms: leaving a conversation saves it. Saving also trims, so
// " first\n\n" comes back as "first".
test("what isn't sent stays with its conversation", () => {
  const { box, type, open } = openComposer("c1");
  type(" first\n\n");
  act(() => store.addFiles([new File([], "secret.txt")]));
  open("c2");
  expect([box.value, useConversationStore.getState().files]).toEqual(["", []]);
  type("second");
  open("c1");
  expect([box.value, readDraft("c2")]).toEqual(["first", "second"]);
});

test("a window that closes keeps the last words", () => {
  const { type } = openComposer("c1");
  type("abc");
  // Still within the pause after typing, so nothing is stored until the event forces it.
  expect(readDraft("c1")).toBeNull();
  window.dispatchEvent(new Event("pagehide"));
  expect(readDraft("c1")).toBe("abc");
});

test("a conversation that has started takes over what was written meanwhile", () => {
  const { box, type, open } = openComposer("task-1");
  type("more");
  open("c1");
  expect([box.value, readDraft("c1")]).toEqual(["more", "more"]);
});

// The pending message carries the revision that typing gave the draft. As the two match, the box
// opens empty, while the stored draft stays until the message has arrived.
test("a message on its way is not written a second time", () => {
  const { box, type, open } = openComposer("c1");
  type("sent");
  open("c2");
  usePendingMessageStore.getState().enqueuePendingMessage({
    conversationId: "c1",
    text: "sent",
    draftRevision: getConversationDraftRevision("c1"),
  });
  open("c1");
  expect([box.value, readDraft("c1")]).toEqual(["", "sent"]);
});

test("a start on its way is not written a second time, unless it fails", () => {
  const { box, type, open } = openComposer(null);
  type("Go");
  const { begin, update } = useConversationLaunchStore.getState();
  // The message is trimmed before it is compared, so "Go " matches the draft "Go".
  const launchId = begin({ backendId: "cloud", orgId: null, message: "Go ", request: {} });
  open(launchId);
  open(null);
  expect(box.value).toBe("");
  update(launchId, { error: "No" });
  // A draft is read only when the id changes, hence the detour before the home page shows it
  // again.
  open(launchId);
  open(null);
  expect(box.value).toBe("Go");
});

test("the message of a start that failed takes no place from the next one", () => {
  const { box, type } = openComposer(null);
  type("next");
  act(() => store.setMessageToSend("first", "home"));
  expect(box.value).toBe("first\n\nnext");
});

test("a message that comes back finds its conversation, and what was written since", () => {
  const { box, type, open } = openComposer("c1");
  type("next");
  act(() => store.restoreMessageToInput("last", "c1"));
  expect(box.value).toBe("last\n\nnext");
  open("c2");
  // The box now belongs to c2, so the text goes straight into the stored draft of c1, before what
  // leaving had saved there.
  act(() => store.restoreMessageToInput("older", "c1"));
  expect([box.value, readDraft("c1")]).toEqual(["", "older\n\nlast\n\nnext"]);

  type("kept");
  // A text that is dropped is cleared from the store all the same, or it would still be waiting
  // there.
  act(() => store.restoreMessageToInputIfEmpty("dropped"));
  expect([box.value, useConversationStore.getState().messageRestoreIfEmpty]).toEqual([
    "kept",
    null,
  ]);
});
