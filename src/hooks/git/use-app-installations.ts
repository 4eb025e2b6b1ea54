/*
 * Lists the user's installations at a git host through the active backend. The answer is cached by
 * provider, provider id and git scope, so accounts don't share it. No request goes out until the
 * caller enables it, the user is known to be signed in and the provider is one that uses
 * installations on this kind of backend.
 */
import { useQuery } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { GitRepositoryService } from "#/api/git/git-repository-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";
import { useIsAuthed } from "#/hooks/settings/use-is-authed.ts";
import { usesProviderInstallations } from "#/utils/git/git-provider.ts";
import { getGitQueryScope } from "./git-query-scope.ts";

/**
 * A `gitProviderId` that is left out turns into null, so key and request see the same value either
 * way.
 */
type AppInstallationsOptions = { enabled: boolean; gitProviderId?: number | null | undefined };

/** What the user has installed the cloud's app on; only some git hosts list repositories by it. */
export function useAppInstallations(
  provider: string | null,
  { enabled, gitProviderId = null }: AppInstallationsOptions,
) {
  const active = useActiveBackend();
  const { data: isAuthed } = useIsAuthed();
  // `isAuthed` is undefined until it is known, hence the comparison with true below.
  return useQuery({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: ["installations", provider, gitProviderId, ...getGitQueryScope(active)],
    queryFn: async () => {
      const service = connect(active, GitRepositoryService);
      return (await service.getUserInstallations({ provider, gitProviderId })).items;
    },
    enabled:
      enabled && isAuthed === true && usesProviderInstallations(provider, active.backend.kind),
  });
}
