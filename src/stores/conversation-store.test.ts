// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import { getConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { useConversationStore } from "./conversation-store.ts";

/**
 * The actions stay the same functions for the life of the store, so one snapshot is enough to call
 * them. Its data doesn't move on: values are read through a new getState().
 */
const actions = useConversationStore.getState();

beforeEach(() => {
  localStorage.clear();
  actions.clearAllFiles();
});

test("an image takes its marks with it", () => {
  actions.addImages([new File([], "a.png"), new File([], "b.png")]);
  actions.toggleImageUploadAsFile("a.png");
  actions.toggleImageUploadAsFile("b.png");
  actions.markImagesAsPasted(["a.png", "a.png"]);
  // There are two images, at 0 and 1. Index 2 finds none, so the name to remove is undefined and
  // neither the images nor their marks change.
  actions.removeImage(2);
  expect(useConversationStore.getState().images).toHaveLength(2);
  actions.removeImage(0);
  expect(useConversationStore.getState()).toMatchObject({
    images: [{ name: "b.png" }],
    imagesMarkedUploadAsFile: ["b.png"],
    pastedImageNames: [],
  });
});

test("each conversation opens in the mode that it was left in", () => {
  const getMode = () => useConversationStore.getState().conversationMode;
  window.history.replaceState(null, "", "/base/conversations/c/panel");
  actions.setConversationMode("plan");
  actions.setPlanContent("Plan");
  // This address ends before an id, so the reset finds no stored mode and falls back to code.
  window.history.replaceState(null, "", "/conversations");
  actions.resetConversationState();
  expect([getMode(), useConversationStore.getState().planContent]).toEqual(["code", null]);
  actions.setConversationMode("plan");
  // The one entry is that of c: without an id in the address the mode goes to the store alone.
  expect(localStorage).toHaveLength(1);

  window.history.replaceState(null, "", "/conversations/other");
  actions.resetConversationState();
  expect(getMode()).toBe("code");
  window.history.replaceState(null, "", "/conversations/c");
  actions.resetConversationState();
  expect([getMode(), getConversationState("c").conversationMode]).toEqual(["plan", "plan"]);
});
