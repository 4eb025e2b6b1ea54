/*
 * Asks the active cloud what it offers and which outside services its user has linked, and turns
 * the loosely typed answers into booleans, lists and null. The requests name no backend, so
 * callCloudProxy fills in the active one with its selected organisation, and throws if that is no
 * cloud. Errors reach the caller, save for the 404 that stands for a missing Jira link.
 */
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { callCloudProxy } from "./proxy.ts";

const get = <Answer>(path: string) => callCloudProxy<Answer>({ method: "GET", path });

/** Only an exact true in the cloud's answer switches one on. */
const FEATURE_FLAGS = {
  isJiraEnabled: "enable_jira",
  isJiraDcEnabled: "enable_jira_dc",
  isLinearEnabled: "enable_linear",
  isOrgMcpServersEnabled: "enable_org_mcp_servers",
  isAgentProfilesEnabled: "enable_agent_profiles_page",
  isServiceAccountsEnabled: "enable_service_accounts",
  isOauthV2LoginEnabled: "enable_oauth_v2_login",
  isModelRouterEnabled: "enable_model_router",
  isFactoriesEnabled: "enable_factories",
  isMarketplaceEnabled: "enable_marketplace",
  isUnifiedAgentProfilesEnabled: "enable_unified_agent_profiles",
  isTavrelAppsEnabled: "enable_tavrel_apps",
} as const;
/**
 * A new entry in the table adds both the type's field and its value in the config, since both are
 * derived from it.
 */
export type CloudFeature = keyof typeof FEATURE_FLAGS;

/** What the cloud instance offers. */
export type CloudIntegrationsConfig = Record<CloudFeature, boolean> & {
  /** The git hosts that it is connected to. */
  providersConfigured: string[];
  isSlackEnabled: boolean;
  /** "cloud" or "self_hosted". */
  deploymentMode: string | null;
};

export async function fetchCloudIntegrationsConfig(): Promise<CloudIntegrationsConfig> {
  const config = await get<{
    providers_configured?: string[];
    slack_enabled?: unknown;
    feature_flags?: Record<string, unknown> & { deployment_mode?: string };
  }>("/api/v1/web-client/config");
  // The deployment mode travels among the flags, so an answer without feature_flags gives a null
  // mode as well as false for the features.
  const flags = config.feature_flags ?? {};
  const features = Object.entries(FEATURE_FLAGS).map(([feature, flag]) => [
    feature,
    flags[flag] === true,
  ]);
  return {
    ...(Object.fromEntries(features) as Record<CloudFeature, boolean>),
    providersConfigured: config.providers_configured ?? [],
    isSlackEnabled: config.slack_enabled === true,
    deploymentMode: flags.deployment_mode ?? null,
  };
}

/** Whether the user has linked a Slack account. */
export async function fetchCloudSlackStatus(): Promise<boolean> {
  const { connected } = await get<{ connected?: unknown }>("/slack/status");
  return connected === true;
}

/** Whether the user has linked a Jira workspace. */
export async function fetchCloudJiraLinkStatus(): Promise<boolean> {
  // The content of a successful answer is not looked at: success itself means that a workspace is
  // linked.
  try {
    await get("/integration/jira/workspaces/link");
    return true;
  } catch (error) {
    if (isSdkHttpStatusError(error, 404)) return false;
    throw error;
  }
}
