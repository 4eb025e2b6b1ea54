/*
 * Checks text search, filters and connection states on one hand-made automation, while its
 * integrations are looked up in the real catalogue.
 */
import { INTEGRATION_CATALOG } from "@velquin/extensions/integrations";
import { expect, test } from "vitest";
import type { AutomationCatalogEntry } from "#/utils/automations/automation-catalogue.ts";
import { isMcpInstallableEntry } from "#/utils/extensions/mcp-connection-options.ts";
import {
  automationMatchesFilters,
  automationMatchesQuery,
  getTemplateIntegrations,
} from "./match-templates.ts";

/**
 * Covers one case each: linear is required, slack is optional, and pagerduty has no catalogue
 * entry. GitLab appears just as the provider of a form argument.
 */
const triage: AutomationCatalogEntry = {
  id: "triage",
  name: "Triage",
  category: "Issue tracking",
  triggers: ["event"],
  requires: { integrations: { linear: {}, slack: { required: false }, pagerduty: {} } },
  setup: { form: { args: { repository: { type: "repo-picker", provider: "gitlab" } } } },
};

test.each([
  ["  ", true],
  ["ISSUE TRACK", true],
  ["set up the triage", true],
  ["linear", true],
  // Only its repositories come from there.
  ["gitlab", false],
])("finds by %j", (query, isFound) => {
  expect(automationMatchesQuery(triage, query)).toBe(isFound);
});

test("filters by service and by what starts it", () => {
  const matches = (integrationId: string | null, trigger: "cron" | "event" | null) =>
    automationMatchesFilters(triage, { integrationId, trigger });
  // GitLab passes here though the text search doesn't find it, since the filter goes by
  // `getTemplateIntegrationIds` and the search by `getIntegrationIds`.
  expect([matches("gitlab", "event"), matches(null, "cron"), matches("github", null)]).toEqual([
    true,
    false,
    false,
  ]);
});

test("tells what has to be connected first", () => {
  // Null stands for no native integration at all, which differs from one that isn't connected.
  const list = (isConnected: boolean | null) =>
    getTemplateIntegrations(triage, {
      installedServers: [],
      getNativeIntegration: (id) =>
        id === "linear" && isConnected !== null ? { provider: "github", isConnected } : null,
    }).map(({ state }) => state);
  // Guards the premise of the next check: if linear weren't installable, its state would be
  // "external" instead of "missing".
  expect(INTEGRATION_CATALOG.filter(isMcpInstallableEntry).map(({ id }) => id)).toContain("linear");
  expect(list(null)).toEqual(["missing", "optional", "unknown"]);
  expect(list(true)).toEqual(["connected", "optional", "unknown"]);
});
