/*
 * Checks what is read from a catalogue entry, namely its integrations and logos, and which values
 * pass as an entry at all. Both tests share one fixture that mixes valid, optional and malformed
 * parts.
 */
import { expect, test } from "vitest";
import {
  type AutomationCatalogEntry,
  getRequiredBuiltInIntegrations,
  getRequiredIntegrationIds,
  getTemplateIntegrationIds,
  getTemplateLogoIds,
  isAutomationCatalogEntry,
} from "./automation-catalogue.ts";

/**
 * `slack` is optional, the blank name and the number must be dropped, and `linear` must never show
 * up because its argument is no repo-picker.
 */
const entry: AutomationCatalogEntry = {
  id: "triage",
  name: "Triage",
  requires: {
    integrations: { github: { message: "Connect it." }, slack: { required: false } },
    builtInIntegrations: ["jira_dc", "", 7, "github"],
  },
  setup: {
    form: {
      args: {
        repository: { type: "repo-picker", provider: "gitlab" },
        other: { type: "repo-picker", provider: "github" },
        channel: { type: "text", provider: "linear" },
      },
    },
  },
};

test("tells what an automation works with", () => {
  expect(getRequiredIntegrationIds(entry)).toEqual(["github"]);
  expect(getRequiredBuiltInIntegrations(entry)).toEqual(["jira_dc", "github"]);
  expect(getTemplateIntegrationIds(entry)).toEqual(["github", "slack", "gitlab"]);
  // `jira_dc` borrows the logo of `jira`, and the second `github` is removed as a duplicate.
  expect(getTemplateLogoIds(entry)).toEqual(["github", "slack", "gitlab", "jira"]);
});

test.each<[unknown, boolean]>([
  [entry, true],
  [{ ...entry, setup: undefined }, true],
  [{ ...entry, setup: {} }, false],
  [{ ...entry, requires: {} }, false],
  [{ ...entry, id: 1 }, false],
  [null, false],
])("%j is an automation: %s", (value, isOne) => {
  expect(isAutomationCatalogEntry(value)).toBe(isOne);
});
