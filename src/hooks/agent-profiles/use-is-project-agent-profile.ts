/*
 * Gives a predicate that judges a profile by its name alone, and says false to each name while
 * none are reserved. It stays the same function until that changes.
 */
import type { AgentProfileSummary } from "@velquin/agent-server-client";
import { useCallback } from "react";
import { useProjectProfilesReserved } from "#/hooks/projects/use-project-profiles-reserved.ts";
import { isProjectAgentProfileName } from "#/utils/profiles/project-agent-profile-name.ts";

/** Tells the agent profiles that projects keep for themselves. */
export function useIsProjectAgentProfile(): (
  profile: Pick<AgentProfileSummary, "name">,
) => boolean {
  const areReserved = useProjectProfilesReserved();
  return useCallback(({ name }) => areReserved && isProjectAgentProfileName(name), [areReserved]);
}
