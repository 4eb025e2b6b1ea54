/*
 * Looks up where automations are created and where archives go. A missing endpoint for script
 * bundles becomes an error before a request is made.
 */
import { getAutomationEndpoint } from "#/manifests/automation-interface.ts";

/** What an automation can be made of. */
export type AutomationTarget = "prompt" | "plugin" | "custom";

export function requireBundleEndpoint(name: "createBundle" | "uploads"): string {
  const endpoint = getAutomationEndpoint(name);
  if (endpoint) return endpoint;
  throw new Error(
    `The published automation interface declares no '${name}' endpoint, so this deployment cannot create an automation from a script bundle.`,
  );
}

/**
 * Without a target it is a prompt. What is neither plugin nor prompt gets the bundle endpoint, the
 * one case checked here.
 */
export function automationCreateEndpointForTarget(target: AutomationTarget = "prompt"): string {
  if (target === "plugin") return getAutomationEndpoint("createPlugin");
  if (target === "prompt") return getAutomationEndpoint("createPrompt");
  const endpoint = getAutomationEndpoint("createBundle");
  if (endpoint) return endpoint;
  throw new Error("This deployment does not support creating custom automation bundles.");
}
