import type { AutomationCapabilities } from "#/types/automation-capabilities.ts";

type MaybeCapabilities = AutomationCapabilities | null | undefined;

/** Whether a deployment has one of the features that not all have. */
export const supportsAutomationFeature = (
  capabilities: MaybeCapabilities,
  feature: string,
): boolean => capabilities?.features.includes(feature) ?? false;

export const supportsFactories = (capabilities: MaybeCapabilities): boolean =>
  supportsAutomationFeature(capabilities, "factories");

/** Whether the backend keeps automations that are still being set up. */
export const supportsAutomationDrafts = (capabilities: MaybeCapabilities): boolean =>
  supportsAutomationFeature(capabilities, "automationDrafts");
