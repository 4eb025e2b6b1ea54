/*
 * Waits until no change of agent profile, model profile or ACP setting is under way, by watching
 * the mutation cache. It never rejects: a save that failed is over as well, and the start goes on.
 */
import type { QueryClient } from "@tanstack/react-query";
import { SWITCH_ACP_SETTING_MUTATION_KEY } from "#/hooks/acp/use-switch-acp-setting.ts";
import { SWITCH_LLM_PROFILE_MUTATION_KEY } from "#/hooks/llm-profiles/use-switch-llm-profile.ts";
import { ACTIVATE_AGENT_PROFILE_MUTATION_KEY } from "#/hooks/query-keys.ts";

const CHOICES = [
  ACTIVATE_AGENT_PROFILE_MUTATION_KEY,
  SWITCH_LLM_PROFILE_MUTATION_KEY,
  SWITCH_ACP_SETTING_MUTATION_KEY,
];

/** A conversation begins with the agent and the model that the backend has stored by then. */
export async function whenChoicesAreSaved(queryClient: QueryClient): Promise<void> {
  const isSaving = () => CHOICES.some((mutationKey) => queryClient.isMutating({ mutationKey }) > 0);
  if (!isSaving()) return;
  await new Promise<void>((resolve) => {
    // The cache reports events of all mutations, so each one leads to a new count, and one
    // finished save isn't enough while another still runs.
    const stopWatching = queryClient.getMutationCache().subscribe(() => {
      if (isSaving()) return;
      stopWatching();
      resolve();
    });
  });
}
