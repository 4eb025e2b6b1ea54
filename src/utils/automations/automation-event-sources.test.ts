/*
 * Checks the text that tells an agent about event sources: with one flat list of event types, with
 * keys and options listed by source, with no sources, and with no capabilities at all.
 */
import { expect, test } from "vitest";
import type { AutomationCapabilities } from "#/types/automation-capabilities.ts";
import { describeEventSources } from "./automation-event-sources.ts";

/**
 * Every plain object inherits `constructor`, so a source of that name shows whether lookups stick
 * to own properties.
 */
const capabilities: AutomationCapabilities = {
  ready: true,
  features: [],
  triggerKinds: ["event"],
  eventSources: ["github", "constructor", "jira_dc"],
  eventTypes: ["push", "issues"],
  repoProviders: [],
  triggers: {},
};

test("tells the agent of each source only what the deployment reports", () => {
  // The heading is skipped; the sources follow in the order reported.
  const [, github, custom, jira] = describeEventSources(capabilities).split("\n");
  expect(github).toBe("* github: event keys push, issues.");
  expect(custom).toBe("* constructor: any event key the source delivers.");
  expect(jira).toMatch(
    /^\* jira_dc \(Jira Data Center\): any .* "webhookEvent"\. Tested trigger .* Replace ENG with the Jira project key and velquin with the label that starts a run; keep/,
  );

  const options = [{ key: "pr:*", label: "Pull requests", group: "", kind: "pattern" as const }];
  // Once keys are listed by source, the flat list no longer counts, so `github` falls back to any
  // key.
  const bySource = {
    ...capabilities,
    eventTypesBySource: { constructor: ["a", "b"] },
    eventOptionsBySource: { constructor: options },
  };
  expect(describeEventSources(bySource).split("\n").slice(1, 3)).toEqual([
    "* github: any event key the source delivers.",
    "* constructor: event keys a, b. Suggested events: Pull requests (pr:*).",
  ]);

  expect(describeEventSources({ ...capabilities, eventSources: [] })).toContain("unavailable");
  expect(describeEventSources(null)).toContain("could not be read");
});
