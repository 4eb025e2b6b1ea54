import { WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME } from "#/api/agent-profiles/agent-profiles-service.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";

/** The profile that follows an agent server's settings: it keeps its name and can't be deleted. */
export function isLockedDefaultProfile(name: string, { backend } = getActiveBackend()): boolean {
  return offers(backend, "profilesOnly") && name === WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME;
}
