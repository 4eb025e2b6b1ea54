import type { AgentProfileSummary } from "@velquin/agent-server-client";
import { useCallback } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { PROJECTS_FEATURE } from "#/hooks/projects/use-projects-enabled.ts";
import { useExperimentalFeatures } from "#/hooks/settings/use-experimental-features.ts";
import { isProjectAgentProfileName } from "#/utils/profiles/project-agent-profile-name.ts";

/** Tells the agent profiles that projects keep for themselves. Until it is known, projects count as on. */
export function useIsProjectAgentProfile(): (
  profile: Pick<AgentProfileSummary, "name">,
) => boolean {
  const { backend } = useActiveBackend();
  const { data: features } = useExperimentalFeatures();
  const hasProjects =
    offers(backend, "profilesOnly") &&
    (!features || features.some(({ key, enabled }) => key === PROJECTS_FEATURE && enabled));
  return useCallback(({ name }) => hasProjects && isProjectAgentProfileName(name), [hasProjects]);
}
