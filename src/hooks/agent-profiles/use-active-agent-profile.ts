/*
 * Derives the active profile and its agent kind from the profile list, with the settings as a
 * fallback for the kind.
 */
import type { AgentProfile, AgentProfileSummary } from "@velquin/agent-server-client";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAgentProfiles } from "./use-agent-profiles.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";

type ActiveAgentProfile = {
  activeProfile: AgentProfileSummary | null;
  /** What new conversations run; absent when nothing tells. */
  agentKind: AgentProfile["agent_kind"] | undefined;
  isLoading: boolean;
  isError: boolean;
};

export function useActiveAgentProfile(): ActiveAgentProfile {
  const { backend } = useActiveBackend();
  const { data: settings } = useSettings();
  const { data: list, isLoading, isError } = useAgentProfiles();
  const activeId = list?.active_agent_profile_id;
  const activeProfile = list?.profiles.find(({ id }) => id && id === activeId) ?? null;
  // A failed refetch keeps the earlier list, so an error counts only when there is no list at all.
  const hasFailed = isError && !list;
  // Settings may answer while the list loads. Once it is there, a backend offering "profilesOnly"
  // gets undefined instead.
  const mayComeFromSettings = !hasFailed && (!list || !offers(backend, "profilesOnly"));
  return {
    activeProfile,
    agentKind:
      activeProfile?.agent_kind ??
      (mayComeFromSettings ? settings?.agent_settings.agent_kind : undefined),
    isLoading,
    isError: hasFailed,
  };
}
