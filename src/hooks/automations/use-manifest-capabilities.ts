/*
 * Compares what a ready-made automation requires with what the active deployment reports about
 * itself. As long as there are no capabilities, be it from loading or from a failure, the answer
 * is "unknown" rather than a no.
 */
import type { SetupManifestEntry } from "#/manifests/setup-manifest.ts";
import { getUnmetRequirements } from "#/manifests/setup-support.ts";
import type { AutomationCapabilities } from "#/types/automation-capabilities.ts";
import { useAutomationCapabilities } from "./use-automation-capabilities.ts";

type ManifestSupport = {
  capabilities: AutomationCapabilities | null;
  supported: boolean | "unknown";
  /** What is missing, as far as the deployment tells. */
  unmet: string[];
  isLoading: boolean;
};

/** Whether the active deployment can run a ready-made automation. */
export function useManifestCapabilities(entry: SetupManifestEntry): ManifestSupport {
  const { data: capabilities, isLoading } = useAutomationCapabilities();
  if (!capabilities) return { capabilities: null, supported: "unknown", unmet: [], isLoading };
  // A deployment that is not ready lists nothing as unmet and is still not supported, so an empty
  // list alone does not mean that the automation can run.
  const unmet = capabilities.ready ? getUnmetRequirements(entry, capabilities) : [];
  const supported = capabilities.ready && unmet.length === 0;
  return { capabilities, supported, unmet, isLoading: false };
}
