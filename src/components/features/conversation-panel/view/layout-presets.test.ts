/*
 * Checks, against the real preferences store, that applied settings are recognised as their
 * preset. The store is shared by the tests, so it is set back to the defaults before each one.
 */
import { beforeEach, expect, test } from "vitest";
import {
  DEFAULT_CONVERSATION_PANEL_PREFERENCES,
  useConversationPanelPreferences,
} from "#/stores/conversation-panel-preferences.ts";
import { CONVERSATION_LAYOUT_PRESETS, findActiveLayoutPreset } from "./layout-presets.ts";

const read = useConversationPanelPreferences.getState;
const findActiveId = () => findActiveLayoutPreset(read())?.id;

beforeEach(() => useConversationPanelPreferences.setState(DEFAULT_CONVERSATION_PANEL_PREFERENCES));

test("each preset is the active one once it is applied", () => {
  expect(findActiveId()).toBe("recent-activity");
  for (const { id, settings } of CONVERSATION_LAYOUT_PRESETS) {
    read().applyLayoutSettings(settings);
    expect(findActiveId()).toBe(id);
  }
});

test("a preset that is changed becomes a layout of the user's own, or another preset", () => {
  const focused = CONVERSATION_LAYOUT_PRESETS.find(({ id }) => id === "focused");
  read().applyLayoutSettings(focused?.settings ?? {});
  read().toggleShowTagsMetadata();
  expect(findActiveId()).toBeUndefined();
  // Matches "minimal" only as long as the defaults have showRepoBranchMetadata and showLlmProfiles
  // off, because "focused" takes both from there.
  read().toggleShowHoverMetadata();
  expect(findActiveId()).toBe("minimal");
});
