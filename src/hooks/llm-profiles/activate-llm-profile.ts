/*
 * Activates an LLM profile on the backend passed in and hands the matching change of the agent
 * profile "default" to the same backend, then returns the activation's result.
 */
import type { QueryClient } from "@tanstack/react-query";
import type { LlmProfileActivation } from "@velquin/agent-server-client";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { updateDefaultAgentProfile } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { llmProfileMirrored } from "#/utils/profiles/agent-profile-changes.ts";

/** The agent profile "default" of an agent server follows. Callers refresh what the page shows. */
export async function activateLlmProfile(
  queryClient: QueryClient,
  name: string,
  environment: ActiveBackend,
): Promise<LlmProfileActivation> {
  const activation = await connect(environment, ProfilesService).activateProfile(name);
  // Not awaited, so the caller gets its answer without this update being finished. A refused
  // activation throws above and never gets here.
  void updateDefaultAgentProfile(queryClient, llmProfileMirrored(name), { environment });
  return activation;
}
