import type { QueryClient } from "@tanstack/react-query";
import type { AgentProfile, AgentProfileDraft } from "@velquin/agent-server-client";
import {
  AgentProfilesService,
  WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME,
} from "#/api/agent-profiles/agent-profiles-service.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { ensureDefaultAgentProfileMigrated } from "#/hooks/agent-profiles/default-agent-profile-migration.ts";
import type { AgentSection } from "#/utils/extensions/agent-section-address.ts";
import {
  toMigratedSkillEnablement,
  toProfileSkillFields,
} from "#/utils/extensions/skill-enablement.ts";
import { enabledMcpServerNames } from "#/utils/profiles/profile-resource-refs.ts";
import { isLockedDefaultProfile } from "../is-locked-default-profile.ts";
import {
  type AgentSettingsOverride,
  profileToAgentSettingsOverride,
} from "../profile-to-agent-settings-override.ts";

/** What the editor starts from. */
export type OpenedAgentProfile = {
  /** The backend that keeps the profile, and the only one that it is saved to. */
  environment: ActiveBackend;
  /** As it was read; null for a new one. */
  loaded: AgentProfile | null;
  /** The record to which an edit is added, so that it keeps what the editor doesn't show. */
  base: AgentProfileDraft | null;
  override: AgentSettingsOverride | null;
  /** What the user has come for. */
  firstSection?: AgentSection;
};

export async function waitForMigration(queryClient: QueryClient, { backend }: ActiveBackend) {
  if (!offers(backend, "profilesOnly")) return;
  await ensureDefaultAgentProfileMigrated(queryClient, backend.id);
}

/** A new agent is like the default one, but chooses its own model, servers and secrets. */
async function readDefaultAgent(
  queryClient: QueryClient,
  environment: ActiveBackend,
): Promise<AgentProfileDraft | null> {
  await waitForMigration(queryClient, environment);
  // It is saved under another name: masked secrets would be saved as the mask.
  const { profile } = await connect(environment, AgentProfilesService).getProfile(
    WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME,
    "encrypted",
  );
  if (profile.agent_kind !== "velquin") return null;
  const {
    llm_profile_ref: _model,
    available_llm_profile_refs: _models,
    mcp_server_refs: _servers,
    secret_refs: _secrets,
    ...agent
  } = profile;
  return agent;
}

async function readChosenSkills(environment: ActiveBackend): Promise<AgentSettingsOverride> {
  const settings = await connect(environment, SettingsService).getKnownSettings();
  return {
    agent_kind: "velquin",
    ...toProfileSkillFields(toMigratedSkillEnablement(settings)),
  };
}

export async function openNewAgentProfile(queryClient: QueryClient): Promise<OpenedAgentProfile> {
  const environment = getActiveBackend();
  const opened = { environment, loaded: null, base: null, override: null };
  if (!offers(environment.backend, "profilesOnly")) return opened;
  // Without a model to follow, the form begins with what the backend takes for standard.
  const base = await readDefaultAgent(queryClient, environment).catch(() => null);
  if (base) return { ...opened, base, override: profileToAgentSettingsOverride(base) };
  return { ...opened, override: await readChosenSkills(environment).catch(() => null) };
}

export async function openAgentProfile(
  queryClient: QueryClient,
  name: string,
): Promise<OpenedAgentProfile> {
  const environment = getActiveBackend();
  await waitForMigration(queryClient, environment);
  const { profile } = await connect(environment, AgentProfilesService).getProfile(
    name,
    "encrypted",
  );
  const opened = { environment, loaded: profile, base: profile };
  const override = profileToAgentSettingsOverride(profile);
  if (profile.agent_kind !== "velquin" || !isLockedDefaultProfile(name, environment)) {
    return { ...opened, override };
  }
  const settings = await connect(environment, SettingsService).getKnownSettings();
  const mcp_server_refs = enabledMcpServerNames(settings);
  return { ...opened, override: { ...override, mcp_server_refs, secret_refs: null } };
}
