/*
 * Compares an agent profile with the settings and the active LLM profile, sends only the
 * differences, and refreshes the cached queries if there were any.
 */
import type { QueryClient } from "@tanstack/react-query";
import type { AgentProfileDraft } from "@velquin/agent-server-client";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { LLM_PROFILES_QUERY_KEYS, SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { settleAll } from "#/utils/data/settle-all.ts";

/**
 * The profile "default" of an agent server shows what the settings say. This brings an edit of it
 * back: the active LLM profile, and which MCP servers are switched on.
 */
export async function applyDefaultProfileToSettings(
  queryClient: QueryClient,
  profile: AgentProfileDraft,
  environment = getActiveBackend(),
): Promise<void> {
  const settings = connect(environment, SettingsService);
  const llmProfiles = connect(environment, ProfilesService);
  const changes: Promise<unknown>[] = [];

  // Both reads come before the first write they decide on, so a failed read rejects with nothing
  // changed.
  const { mcp_config } = await settings.readSettings();
  const llmProfile = profile.agent_kind === "velquin" ? profile.llm_profile_ref : undefined;
  if (llmProfile) {
    const { active_profile } = await llmProfiles.listProfiles();
    if (active_profile !== llmProfile) {
      changes.push(llmProfiles.activateProfile(llmProfile));
    }
  }
  for (const [key, server] of Object.entries(mcp_config)) {
    // Without a list every server is to be on, while an empty list switches all off. A server
    // without a flag counts as on: with ["web"], an unflagged "git" gives false against true and
    // is patched.
    const enabled = profile.mcp_server_refs?.includes(key) ?? true;
    if (enabled !== (server.enabled ?? true)) {
      changes.push(settings.patchMcpServer(key, { enabled }));
    }
  }
  if (changes.length === 0) return;

  try {
    await settleAll(changes);
  } finally {
    // Runs after a failure too, since some of the changes may have gone through. The service's
    // cache goes first, or the refetches could be given old settings.
    SettingsService.invalidateCache();
    await queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.all });
    await queryClient.invalidateQueries({ queryKey: LLM_PROFILES_QUERY_KEYS.all });
  }
}
