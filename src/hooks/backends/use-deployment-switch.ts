/*
 * Tells whether a feature is on, from one of two sources: the integrations config if the backend
 * offers integrations, the experimental features otherwise. Both are read on every render, since
 * hooks must not be called conditionally, and the choice is made afterwards.
 */
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { CloudFeature } from "#/api/cloud/integrations-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCloudIntegrationsConfig } from "#/hooks/cloud/use-cloud-integrations-config.ts";
import {
  useExperimentalFeatures,
  useIsExperimentalFeatureOn,
} from "#/hooks/settings/use-experimental-features.ts";

/** Whether the active backend offers something that clouds and agent servers switch on by other names. */
export function useDeploymentSwitch(cloudFeature: CloudFeature, experimentalFeature: string) {
  const { backend } = useActiveBackend();
  const config = useCloudIntegrationsConfig();
  const { isLoading } = useExperimentalFeatures();
  const isOn = useIsExperimentalFeatureOn(experimentalFeature);
  if (!offers(backend, "integrations")) return { isOn, isLoading };
  // A config that hasn't arrived counts as off, so only `isLoading` tells a pending answer from a
  // real no.
  return { isOn: config.data?.[cloudFeature] ?? false, isLoading: config.isLoading };
}
