/*
 * Checks which installed names count as a given catalogue entry, and what the recommendations
 * leave out and put first, the latter against the real catalogue entries.
 */
import { expect, test } from "vitest";
import { AUTOMATION_ENTRIES } from "#/manifests/automation-catalogue-entries.ts";
import type { AutomationCatalogEntry } from "#/utils/automations/automation-catalogue.ts";
import { getRecommendedAutomations, isCatalogAutomationAdded } from "./template-order.ts";

const review: AutomationCatalogEntry = {
  id: "review",
  name: "PR Review & Triage",
  skill: "pull-request-review",
  requires: { integrations: {} },
};

// The last name fails because keys are compared whole: "pr-review" is not "pr-review-and-triage".
test.each([
  ["  pr review and triage!", true],
  ["PR Review & Triage Agent", true],
  ["Pull request: review", true],
  ["review", true],
  ["PR Review", false],
])("knows the automation that is called %j", (name, isAdded) => {
  expect(isCatalogAutomationAdded(review, [{ name }])).toBe(isAdded);
});

test("recommends neither what is there already nor forms that nobody has proved", () => {
  // Empty availability, so that neither hidden nor suggested entries influence the result.
  const none = { hidden: new Set<string>(), unlikely: new Map(), suggested: new Map() };
  const list = (installed: string[]) =>
    getRecommendedAutomations(
      AUTOMATION_ENTRIES,
      installed.map((name) => ({ name })),
      none,
    ).map(({ id }) => id);
  const all = list([]);
  expect(all.slice(0, 2)).toEqual(["github-pr-reviewer", "slack-standup-digest"]);
  expect(all).toContain("incident-report");
  expect(all).not.toContain("engineering-weekly");
  // Installing the first one takes away just that one and keeps the order of the others.
  expect(list(["GitHub PR Reviewer"])).toEqual(all.slice(1));
});
