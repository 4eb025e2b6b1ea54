import { type DraftEndpoint, DRAFT_ENDPOINTS } from "#/types/automation.ts";
import type { AutomationKind } from "#/utils/automation-setup/form-fields.ts";
import { automationCreateEndpointForTarget } from "./create-endpoints.ts";

/** What the form makes: plugins tell, whatever the form calls itself. */
export function resolveDraftKind(kind: AutomationKind, pluginSource = ""): AutomationKind {
  if (kind === "custom") return "custom";
  return pluginSource.trim() ? "plugin" : "prompt";
}

/** The path by which a draft remembers what it will become. */
export function resolveDraftEndpoint(kind: AutomationKind, pluginSource?: string): DraftEndpoint {
  const target = resolveDraftKind(kind, pluginSource);
  const endpoint = automationCreateEndpointForTarget(target);
  const known = DRAFT_ENDPOINTS.find((path) => path === endpoint);
  return known ?? (target === "plugin" ? "/v1/preset/plugin" : "/v1/preset/prompt");
}
