// @vitest-environment jsdom
import { expect, test } from "vitest";

test("what another version has kept in another form costs the user that field only", async () => {
  // The first two values don't fit their fields and give way to the defaults; the folder order
  // fits and is kept.
  const state = { selectedTagFacets: null, automationFilterMode: "q", groupFolderOrder: ["web"] };
  localStorage.setItem("conversation-panel-preferences", JSON.stringify({ state, version: 0 }));
  // Imported only now, because a persisted store reads local storage while it is created.
  const { useConversationPanelPreferences } = await import("./conversation-panel-preferences.ts");
  expect(useConversationPanelPreferences.getState()).toMatchObject({
    selectedTagFacets: [],
    automationFilterMode: "all",
    groupFolderOrder: ["web"],
  });
});
