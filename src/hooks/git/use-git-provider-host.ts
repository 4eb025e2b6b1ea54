import { useQuery } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { GitProviderService } from "#/api/git/git-provider-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { getGitQueryScope } from "./git-query-scope.ts";

/** The host that the user has saved with the git host's token; null for a public one. */
export function useSavedGitHost(provider: string | null | undefined): string | null {
  const hosts: Partial<Record<string, string | null>> =
    useSettings().data?.provider_tokens_set ?? {};
  return (provider && hosts[provider]?.trim()) || null;
}

/** Where the repositories of a git host are found; null for its public address. */
export function useGitProviderHost(
  provider: string | null | undefined,
  fallbackHost?: string | null,
): { host: string | null; isResolved: boolean } {
  const active = useActiveBackend();
  const knownHost = useSavedGitHost(provider) || fallbackHost || null;
  const isAsked = Boolean(provider) && !knownHost;
  const { data, isPending } = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["git-provider-configured-host", provider, ...getGitQueryScope(active)],
    queryFn: () => connect(active, GitProviderService).resolveConfiguredBaseUrl(provider ?? ""),
    enabled: isAsked,
    staleTime: 60_000,
  });
  return { host: knownHost ?? data ?? null, isResolved: !isAsked || !isPending };
}
