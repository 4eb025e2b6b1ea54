/*
 * Checks the support rules and the first message to an agent against entries of the real
 * catalogue, so a change to those entries can make these tests fail.
 */
import { expect, test } from "vitest";
import type { AutomationCapabilities } from "#/types/automation-capabilities.ts";
import { buildSetupAgentMessage } from "./setup-agent-message.ts";
import type { SetupManifestEntry } from "./setup-manifest.ts";
import { SETUP_REGISTRY } from "./setup-registry.ts";
import {
  getMissingBundleEndpoints,
  getSupportedActionKinds,
  getUnmetRequirements,
} from "./setup-support.ts";

/**
 * The cast hides the null that an unknown id gives; such a test then fails where the entry is
 * first used.
 */
const find = (id: string) => SETUP_REGISTRY.findById(id) as SetupManifestEntry;

/**
 * A partial object will do, because the functions under test read these two members and no others.
 */
const capabilities = (
  features: string[],
  triggerKinds: AutomationCapabilities["triggerKinds"] = ["cron"],
) => ({ features, triggerKinds }) as AutomationCapabilities;

test("one way to make an automation and one kind of trigger are enough", () => {
  const triage = find("github-issue-triage");
  const some = capabilities(["promptAutomations"]);
  expect(getSupportedActionKinds(triage, some)).toEqual(["prompt"]);
  expect(getUnmetRequirements(triage, some)).toEqual([]);
  expect(getUnmetRequirements(triage, capabilities([], []))).toEqual([
    "promptAutomations",
    "pluginAutomations",
    "bundleAutomations",
    "cron",
    "event",
  ]);
  const weekly = find("engineering-weekly");
  // The offered event trigger doesn't help here, as this entry declares cron alone.
  expect(getUnmetRequirements(weekly, capabilities([], ["event"]))).toEqual([
    "promptAutomations",
    "cron",
  ]);
  expect(getMissingBundleEndpoints(find("slack-standup-digest"))).toEqual([]);
});

test("an agent is asked with the command of its skill and the answers", () => {
  expect(buildSetupAgentMessage(find("custom-automation"), { goal: "Count files" })).toMatch(
    /^\/automation\n\n.*Count files/s,
  );
  // Neither a command nor a message is found, and empty parts leave no blank lines behind.
  expect(buildSetupAgentMessage(find("engineering-weekly"), {})).toBe("");
});
