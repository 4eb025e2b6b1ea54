/*
 * Tells whether an experimental feature is switched on at a backend. The list of switches is
 * cached by backend id and connection revision and counts as fresh for a minute. The hooks read it
 * for the active backend and the async function for a given one, all through the same query
 * options.
 */
import { type QueryClient, queryOptions, useQuery } from "@tanstack/react-query";
import type { ExperimentalFeature } from "@velquin/agent-server-client";
import { type Backend, isNoBackend } from "#/api/backend-registry/backend.ts";
import { listExperimentalFeatures } from "#/api/experimental-features-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";

/** Also the place for a changed switch: in the list of the backend that has changed it. */
export const experimentalFeaturesQueryKey = ({ id, connectionRevision = 0 }: Backend) => [
  "settings-experimental",
  id,
  connectionRevision,
];

const experimentalFeaturesOptions = (backend: Backend) =>
  queryOptions({
    queryKey: experimentalFeaturesQueryKey(backend),
    queryFn: () => listExperimentalFeatures(backend),
    enabled: !isNoBackend(backend),
    staleTime: 60_000,
  });

/**
 * A list that hasn't loaded and a key that isn't in it both count as off.
 */
const isOn = (features: ExperimentalFeature[] | undefined, key: string) =>
  features?.some((feature) => feature.key === key && feature.enabled) ?? false;

/** The switches of the active backend. */
export function useExperimentalFeatures() {
  return useQuery(experimentalFeaturesOptions(useActiveBackend().backend));
}

/** False while nobody knows. */
export function useIsExperimentalFeatureOn(key: string): boolean {
  return isOn(useExperimentalFeatures().data, key);
}

/**
 * Takes a cached list however old it is, and loads one only if there is none.
 */
export async function isExperimentalFeatureOn(
  queryClient: QueryClient,
  backend: Backend,
  key: string,
): Promise<boolean> {
  return isOn(await queryClient.ensureQueryData(experimentalFeaturesOptions(backend)), key);
}
