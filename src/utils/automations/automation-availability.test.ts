/*
 * Checks how ready-made automations are sorted into suggested and unlikely ones for different
 * surroundings, and how a list is then split for display. The first test feeds three tiny entries
 * through one helper; the second passes hand-made maps straight to the split.
 */
import { expect, test } from "vitest";
import { getAutomationAvailability, splitBySuggestion } from "./automation-availability.ts";
import type { AutomationCatalogEntry } from "./automation-catalogue.ts";

/**
 * An empty declaration counts as required, since just `required: false` makes an integration
 * optional.
 */
const needs = (...ids: string[]): AutomationCatalogEntry => ({
  id: ids.join("+"),
  name: ids.join(" and "),
  requires: { integrations: Object.fromEntries(ids.map((id) => [id, {}])) },
});
const github = needs("github");
const gitlab = needs("gitlab");
const rovo = needs("atlassian-rovo");

/**
 * The mode defaults to self-hosted because the built-in integrations are ignored in any other. The
 * maps become plain objects so that the rows can state what they expect literally.
 */
function judge(builtIn: string[], connected: string[] = [], deploymentMode = "self_hosted") {
  const { suggested, unlikely } = getAutomationAvailability(
    {
      deploymentMode,
      builtInIntegrations: new Set(builtIn),
      connectedIntegrations: new Set(connected),
    },
    [github, gitlab, rovo],
  );
  return { suggested: Object.fromEntries(suggested), unlikely: Object.fromEntries(unlikely) };
}

test.each<[string, ReturnType<typeof judge>, ReturnType<typeof judge>]>([
  [
    "another git host",
    judge(["gitlab"]),
    { suggested: { gitlab: ["gitlab"] }, unlikely: { github: ["github"] } },
  ],
  ["no git host at all", judge(["slack"]), { suggested: {}, unlikely: {} }],
  [
    "what the user has connected",
    judge(["gitlab"], ["github"]),
    { suggested: { github: ["github"], gitlab: ["gitlab"] }, unlikely: {} },
  ],
  ["a Jira of its own", judge(["jira_dc"]), { suggested: {}, unlikely: { [rovo.id]: ["jira"] } }],
  [
    "the publisher's own cloud",
    judge(["gitlab"], ["github"], "cloud"),
    { suggested: { github: ["github"] }, unlikely: {} },
  ],
])("weighs an instance that has %s", (_name, actual, expected) => {
  expect(actual).toEqual(expected);
});

test("shows at most eight first, and what is unlikely to work last", () => {
  // `j` is suggested and leads, then the featured `a` to `i` follow, and the cut at eight leaves
  // `jabcdefg`. Of the rest, `h`, `i` and the unfeatured `k` keep their order, and the unlikely
  // `z` moves from first to last.
  const entries = "zabcdefghijk".split("").map((id) => ({ id }));
  const { suggested, more } = splitBySuggestion(entries, ({ id }) => id !== "k", {
    suggested: new Map([["j", []]]),
    unlikely: new Map([["z", []]]),
  });
  expect(suggested.map(({ id }) => id).join("")).toBe("jabcdefg");
  expect(more.map(({ id }) => id).join("")).toBe("hikz");
});
