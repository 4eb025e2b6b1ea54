import type { MetaProfileConfig } from "@velquin/agent-server-client";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { MetaProfilesService } from "#/api/llm-profiles/meta-profiles-service.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { ProviderConnectionsService } from "#/api/llm-profiles/provider-connections-service.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { collectRouterModelNames } from "#/utils/profiles/meta-profile-config.ts";

export type MetaProfileDraft = {
  name: string;
  config: MetaProfileConfig;
  /** Has the key for the LLM profiles that the router needs and the user lacks. Null creates none. */
  connectionId: string | null;
};

/** Leaves every profile alone that is there, so a second try creates only what the first has not. */
async function createMissingRouterProfiles(
  environment: ActiveBackend,
  config: MetaProfileConfig,
  connectionId: string,
): Promise<void> {
  const connections = await connect(environment, ProviderConnectionsService).list();
  const connection = connections.find(({ id }) => id === connectionId);
  if (!connection) throw new Error("The selected provider connection no longer exists.");
  const llmProfiles = connect(environment, ProfilesService);
  const { profiles } = await llmProfiles.listProfiles();
  const existing = new Set(profiles.map(({ name }) => name.toLowerCase()));
  for (const name of collectRouterModelNames(config)) {
    if (existing.has(name.toLowerCase())) continue;
    const llm = {
      model: `${connection.provider.toLowerCase()}/${name}`,
      usage_id: name,
      provider_connection_id: connectionId,
    };
    await llmProfiles.saveProfile(name, { llm, include_secrets: true });
  }
}

/**
 * Creates a model router with what it needs. The first one is put to use at once. When only that
 * fails, the router exists all the same: the errors are returned, and the user can do it himself.
 */
export async function createMetaProfile(
  { name, config, connectionId }: MetaProfileDraft,
  environment: ActiveBackend,
): Promise<{ laterErrors: unknown[] }> {
  const routers = connect(environment, MetaProfilesService);
  // Read anew: saving would replace a router of the same name.
  const { meta_profiles: existing, active_meta_profile } = await routers.listMetaProfiles();
  if (existing.some((router) => router.name === name)) {
    throw new Error(i18n.t(I18nKey.SETTINGS$META_PROFILE_NAME_TAKEN));
  }
  if (connectionId) await createMissingRouterProfiles(environment, config, connectionId);
  await routers.saveMetaProfile(name, config);

  const laterSteps: Promise<unknown>[] = [];
  if (existing.length === 0) {
    const settings = connect(environment, SettingsService);
    laterSteps.push(settings.saveSettings({ run_router_at_conversation_start: true }));
  }
  if (!offers(environment.backend, "profilesOnly") && !active_meta_profile) {
    laterSteps.push(routers.activateMetaProfile(name));
  }
  const results = await Promise.allSettled(laterSteps);
  return { laterErrors: results.flatMap((result) => ("reason" in result ? [result.reason] : [])) };
}
