/*
 * Works out for one provider whether the user's repositories can be listed, how a repository name
 * becomes an address and which placeholder fits. The host from the settings feeds both the listing
 * test and the address.
 */
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useUserProviders } from "#/hooks/settings/use-user-providers.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import {
  buildRepositoryUrl,
  canResolveRepositoryUrl,
} from "#/utils/automations/repository-sources.ts";

/**
 * Partial, so a provider that isn't listed here gives an undefined placeholderKey.
 */
const PLACEHOLDER_KEYS: Readonly<Partial<Record<string, I18nKey>>> = {
  github: I18nKey.SETUP$REPOSITORY_PLACEHOLDER,
  gitlab: I18nKey.SETUP$REPOSITORY_PLACEHOLDER,
  bitbucket: I18nKey.SETUP$REPOSITORY_PLACEHOLDER,
  bitbucket_data_center: I18nKey.SETUP$BITBUCKET_DATA_CENTER_REPOSITORY_PLACEHOLDER,
  azure_devops: I18nKey.SETUP$AZURE_DEVOPS_REPOSITORY_PLACEHOLDER,
};

/** Where a field's repositories come from: a list of the user's own, or what he types. */
export function useRepositorySource(provider = "github") {
  const { backend } = useActiveBackend();
  const { providers } = useUserProviders();
  const { data: settings } = useSettings();
  // Undefined as long as the settings have no data.
  const host = settings?.provider_tokens_set[provider];
  return {
    provider,
    canList:
      backend.kind === "cloud" &&
      providers.some((known) => known === provider) &&
      canResolveRepositoryUrl(provider, host),
    // Falls back to the bare name when no URL can be built, so callers get a string in either
    // case.
    getAddress: (name: string) => buildRepositoryUrl(provider, name, host) ?? name,
    placeholderKey: PLACEHOLDER_KEYS[provider],
  };
}
