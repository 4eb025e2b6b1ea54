/*
 * Checks which items are offered for different backends, locks and window widths, and which of
 * them a query finds. Both tables build on the same usual inputs and compare ids in order, so
 * moving a page within the menu fails them too.
 */
import type { TFunction } from "i18next";
import { expect, test } from "vitest";
import translation from "#/i18n/translation.json";
import { buildCommandMenuItems, matchesCommandMenuQuery } from "./command-menu-items.ts";

/**
 * Returns the English text of a key, so the queries are tried on the actual wording.
 */
const t = ((key: keyof typeof translation) => translation[key].en) as unknown as TFunction;

const usual = {
  backendKind: "local",
  isLockedToCloud: false,
  agentProfilesAvailable: true,
  includeDesktopSidebarToggle: true,
  toggleSidebar: () => undefined,
} as const;

/**
 * None of these depends on the kind of backend, but a lock to a cloud leaves only the last.
 */
const OF_EVERY_BACKEND =
  "agent-context-settings verification-settings conversation-limits-settings runtime-settings app-settings";

test.each([
  {
    case: "an agent server",
    given: {},
    ids: `new-chat customize automations settings agent-settings ${OF_EVERY_BACKEND} experimental-settings toggle-sidebar`,
  },
  {
    case: "a cloud without agent profiles, in a narrow window",
    given: {
      backendKind: "cloud",
      agentProfilesAvailable: false,
      includeDesktopSidebarToggle: false,
    },
    ids: `new-chat customize automations settings meta-llm-settings condenser-settings ${OF_EVERY_BACKEND}`,
  },
  {
    case: "a page that is locked to a cloud",
    given: { backendKind: "cloud", isLockedToCloud: true },
    ids: "new-chat customize automations settings app-settings toggle-sidebar",
  },
  {
    case: "a conversation that can become a project",
    given: {
      backendKind: "cloud",
      isLockedToCloud: true,
      turnIntoProject: { action: "turn", run() {} },
    },
    ids: "new-chat customize automations settings app-settings toggle-sidebar turn-into-project",
  },
] as const)("offers what there is on $case", ({ given, ids }) => {
  // What is given overrides the usual inputs because it is spread last.
  expect(buildCommandMenuItems({ ...usual, ...given }).map(({ id }) => id)).toEqual(ids.split(" "));
});

// Covers capitals, surplus spaces and parts of words. One word without a match is enough to rule
// an item out, and a blank query finds everything.
test.each([
  ["  SETTINGS   app ", ["app-settings"]],
  ["limit budg", ["conversation-limits-settings"]],
  ["settings nowhere", []],
  ["  ", buildCommandMenuItems(usual).map(({ id }) => id)],
])("finds by %j what has every word somewhere", (query, ids) => {
  const found = buildCommandMenuItems(usual).filter((item) =>
    matchesCommandMenuQuery(item, query, t),
  );
  expect(found.map(({ id }) => id)).toEqual(ids);
});
