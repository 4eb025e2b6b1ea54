import type { AgentProfileSummary, LlmProfileList } from "@velquin/agent-server-client";
import { WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME } from "#/api/agent-profiles/agent-profiles-service.ts";
import { connect } from "#/api/connect.ts";
import { ensureDefaultAgentProfileMigrated } from "#/hooks/agent-profiles/default-agent-profile-migration.ts";
import { isExperimentalFeatureOn } from "#/hooks/settings/use-experimental-features.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { isProjectAgentProfileName } from "#/utils/profiles/project-agent-profile-name.ts";
import {
  type ConversationLaunchContext,
  getLaunchEnvironment,
  needsProfile,
} from "./conversation-launch-context.ts";
import { readAgentProfile, readAgentProfiles, readLlmProfiles } from "./launch-profiles.ts";

/** What a conversation starts with. Empty where a cloud is to choose by itself. */
export type ConversationLaunch = {
  agentProfileId?: string;
  agentProfileKind?: AgentProfileSummary["agent_kind"];
  /** The LLM profile that the conversation runs on. External agents bring their own model. */
  llmProfile?: string;
  /** The same, when it isn't the one that the agent profile names. */
  llmProfileOverride?: string;
  profileHasRouter?: boolean;
  acpServer?: string;
};

const getLlmProfileRef = (profile: AgentProfileSummary | undefined): string | undefined =>
  (profile?.agent_kind === "velquin" && profile.llm_profile_ref) || undefined;

const hasLlmProfile = (list: LlmProfileList | null, name: string | null): boolean =>
  list?.profiles.some((profile) => profile.name === name) ?? false;

/**
 * Whether a cloud should rather start with its default than with a profile whose LLM is gone. Not when
 * the profile keeps secrets from the agent: nothing else would.
 */
async function cloudFallsBackToDefault(
  context: ConversationLaunchContext,
  profile: AgentProfileSummary | undefined,
): Promise<boolean> {
  const llmProfile = getLlmProfileRef(profile);
  if (!profile || !llmProfile) return false;
  if (hasLlmProfile(await readLlmProfiles(context), llmProfile)) return false;
  const detail = await readAgentProfile(context, profile.name);
  return detail !== null && !Array.isArray(detail.secret_refs);
}

/** The default agent follows the active LLM profile, and so does any agent that has lost its own. */
async function chooseLlmProfile(
  context: ConversationLaunchContext,
  profile: AgentProfileSummary,
  named: string,
): Promise<string> {
  if (context.llmProfile) return context.llmProfile;
  const list = await readLlmProfiles(context);
  const isDefault = profile.name === WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME;
  if (!isDefault && hasLlmProfile(list, named)) return named;
  const active = list?.active_profile;
  return active && hasLlmProfile(list, active) ? active : named;
}

async function assertNotReserved(
  context: ConversationLaunchContext,
  { name }: AgentProfileSummary,
): Promise<void> {
  if (!isProjectAgentProfileName(name)) return;
  const environment = getLaunchEnvironment(context);
  const features = connect(environment, { isExperimentalFeatureOn });
  if (
    await features.isExperimentalFeatureOn(context.queryClient, environment.backend, "projects")
  ) {
    throw new Error(i18n.t(I18nKey.CONVERSATION$PROJECT_AGENT_PROFILE_RESERVED, { name }));
  }
}

async function resolveLocalLaunch(
  context: ConversationLaunchContext,
  agentProfileId: string,
  profile: AgentProfileSummary | undefined,
): Promise<ConversationLaunch> {
  if (!profile) return { agentProfileId };
  await assertNotReserved(context, profile);
  const named = getLlmProfileRef(profile);
  const [llmProfile, detail] = await Promise.all([
    named && chooseLlmProfile(context, profile, named),
    readAgentProfile(context, profile.name),
  ]);
  return {
    agentProfileId,
    agentProfileKind: profile.agent_kind,
    llmProfile,
    llmProfileOverride: llmProfile === named ? undefined : llmProfile,
    profileHasRouter:
      detail?.agent_kind === "velquin" && detail.enable_classify_and_switch_llm_tool,
    acpServer: detail?.agent_kind === "acp" ? detail.acp_server : undefined,
  };
}

/** Fails, in words for the user, when nothing could be started. */
export async function resolveConversationLaunch(
  context: ConversationLaunchContext,
): Promise<ConversationLaunch> {
  const isProfileNeeded = needsProfile(context);
  if (isProfileNeeded)
    await ensureDefaultAgentProfileMigrated(context.queryClient, context.backendId);

  const { profiles, active_agent_profile_id } = await readAgentProfiles(context);
  const agentProfileId = context.agentProfileId || active_agent_profile_id;
  if (!agentProfileId) {
    if (!isProfileNeeded) return {};
    throw new Error(i18n.t(I18nKey.CONVERSATION$NO_ACTIVE_AGENT_PROFILE));
  }
  const profile = profiles.find(({ id }) => id === agentProfileId);
  if (isProfileNeeded) return resolveLocalLaunch(context, agentProfileId, profile);
  if (await cloudFallsBackToDefault(context, profile)) return {};
  return {
    agentProfileId,
    agentProfileKind: profile?.agent_kind,
    llmProfile: getLlmProfileRef(profile),
  };
}
