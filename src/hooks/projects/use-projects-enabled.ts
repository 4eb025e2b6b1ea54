/*
 * Tells whether projects can be used: the experimental feature must be on and the active backend
 * must offer `profilesOnly`.
 */
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useIsExperimentalFeatureOn } from "#/hooks/settings/use-experimental-features.ts";

export const PROJECTS_FEATURE = "projects";

/** False while nobody knows. */
export function useProjectsEnabled(): boolean {
  const { backend } = useActiveBackend();
  // The hook stands left of `&&` so that it runs on every render.
  return useIsExperimentalFeatureOn(PROJECTS_FEATURE) && offers(backend, "profilesOnly");
}
