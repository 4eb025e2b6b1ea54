/*
 * Builds the choice of hosts or accounts for the active backend. A cloud whose config turns the
 * newer login on supplies its own account connections, each with an id. In the other cases the
 * user's configured providers are listed, with null as the id. The flags beside the list tell a
 * caller whether to wait, and whether an option's absence proves anything.
 */
import { useMemo } from "react";
import { isSubstituteSettings } from "#/api/settings/settings.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCloudGitProviders } from "#/hooks/cloud/use-cloud-git-providers.ts";
import { useCloudIntegrationsConfig } from "#/hooks/cloud/use-cloud-integrations-config.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useUserProviders } from "#/hooks/settings/use-user-providers.ts";
import { getGitProviderDisplayName } from "#/utils/git/git-provider.ts";
import type { GitProviderOption } from "#/utils/git/git-provider-option.ts";

/** The git hosts, or the user's accounts with them, that repositories can be chosen from. */
export function useGitProviderOptions() {
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const settings = useSettings();
  const { providers, isLoadingSettings } = useUserProviders();
  const config = useCloudIntegrationsConfig();
  // Until the config has arrived this is false, so a cloud starts with the plain providers;
  // `isLoading` is true for that time.
  const isScoped = isCloud && config.data?.isOauthV2LoginEnabled === true;
  const connections = useCloudGitProviders({ enabled: isScoped });

  const options = useMemo((): GitProviderOption[] => {
    if (!isScoped) {
      return providers.map((provider) => ({
        provider,
        gitProviderId: null,
        label: getGitProviderDisplayName(provider),
      }));
    }
    // Of three connections, one working, one that needs a reconnect and one disconnected, only the
    // first becomes an option.
    return (connections.data ?? [])
      .filter(({ connected, needsReconnect }) => connected && !needsReconnect)
      .map(({ id, title, providerType }) => ({
        provider: providerType,
        gitProviderId: id,
        label: title,
      }));
  }, [isScoped, providers, connections.data]);

  return {
    options,
    isScoped,
    isLoading:
      isLoadingSettings || (isCloud && config.isPending) || (isScoped && connections.isPending),
    /** Whether these are really all. After a failure, one that is missing may exist all the same. */
    isComplete: isScoped
      ? connections.isSuccess
      : settings.isSuccess &&
        !isSubstituteSettings(settings.data) &&
        (!isCloud || config.isSuccess),
  };
}
