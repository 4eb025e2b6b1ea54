import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useExperimentalFeatures } from "#/hooks/settings/use-experimental-features.ts";
import { PROJECTS_FEATURE } from "./use-projects-enabled.ts";

/** Whether projects keep some profiles for themselves. Until it is known, they count as on. */
export function useProjectProfilesReserved(): boolean {
  const { backend } = useActiveBackend();
  const { data: features } = useExperimentalFeatures();
  return (
    offers(backend, "profilesOnly") &&
    (!features || features.some(({ key, enabled }) => key === PROJECTS_FEATURE && enabled))
  );
}
