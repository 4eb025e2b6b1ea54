import type { CloudIntegrationsConfig } from "#/api/cloud/integrations-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useUserProviders } from "#/hooks/settings/use-user-providers.ts";
import { useCloudGitProviders } from "./use-cloud-git-providers.ts";
import { useCloudIntegrationsConfig } from "./use-cloud-integrations-config.ts";

/** The git hosts that a cloud connects by itself. Their entries in the catalogue have the same names. */
const NATIVE_PROVIDERS = ["github", "gitlab", "bitbucket"] as const;

export type NativeGitIntegration = {
  provider: (typeof NATIVE_PROVIDERS)[number];
  /** The user has linked an account. */
  isConnected: boolean;
};

const findNativeProvider = (entryId: string) => NATIVE_PROVIDERS.find((name) => name === entryId);

export const isNativeGitCandidate = (entryId: string): boolean =>
  findNativeProvider(entryId) !== undefined;

function getBuiltInIntegrations(config: CloudIntegrationsConfig): Set<string> {
  const { providersConfigured, isJiraEnabled, isJiraDcEnabled, isLinearEnabled, isSlackEnabled } =
    config;
  return new Set([
    ...providersConfigured,
    ...(isJiraEnabled ? ["jira"] : []),
    ...(isJiraDcEnabled ? ["jira_dc"] : []),
    ...(isLinearEnabled ? ["linear"] : []),
    ...(isSlackEnabled ? ["slack"] : []),
  ]);
}

/** What the active cloud connects without an MCP server; an agent server connects nothing. */
export function useNativeGitIntegrations() {
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const { providers } = useUserProviders();
  const { data, isLoading: isConfigLoading } = useCloudIntegrationsConfig();
  const config = isCloud ? data : undefined;
  // Only there can users add git hosts that the configuration doesn't name.
  const accounts = useCloudGitProviders({ enabled: config?.isOauthV2LoginEnabled === true });
  const configured = [
    ...(config?.providersConfigured ?? []),
    ...(accounts.data ?? []).map(({ providerType }) => providerType),
  ];
  return {
    /** By the id of an entry in the catalogue. Null says nothing while `isLoading`. */
    getNativeIntegration: (entryId: string): NativeGitIntegration | null => {
      const provider = findNativeProvider(entryId);
      if (!isCloud || !provider || !configured.includes(provider)) return null;
      return { provider, isConnected: providers.includes(provider) };
    },
    builtInIntegrations: config ? getBuiltInIntegrations(config) : null,
    isJiraEnabled: config?.isJiraEnabled === true,
    isLinearEnabled: config?.isLinearEnabled === true,
    isSlackEnabled: config?.isSlackEnabled === true,
    deploymentMode: config?.deploymentMode ?? null,
    isLoading: isConfigLoading || accounts.isLoading,
  };
}
