/*
 * Asks a cloud whether it has a GitLab relay and turns the states of the query into a yes or no,
 * with the provider's id beside a yes. For other backends, or when not enabled, nothing is asked
 * and the answer is a settled no.
 */
import { useQuery } from "@tanstack/react-query";
import { getGitlabRelayAvailability } from "#/api/git/gitlab-relay.ts";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { getGitQueryScope } from "./git-query-scope.ts";

/** Whether the active organisation offers its GitLab relay. A failure answers that, too: it doesn't. */
export function useGitlabRelayAvailability(enabled: boolean) {
  const active = useActiveBackend();
  // Also masks `isPending` below, as a disabled query without data calls itself pending.
  const isAsked = enabled && active.backend.kind === "cloud";
  const { data, isPending, isError, refetch } = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["gitlab-relay", "availability", ...getGitQueryScope(active)],
    // The request takes no environment, so the check comes first: an answer from another one
    // mustn't land under this key.
    queryFn: () => {
      assertActiveEnvironment(active);
      return getGitlabRelayAvailability();
    },
    enabled: isAsked,
    staleTime: 60_000,
  });
  // After a failed refetch the earlier `data` is still there, hence the look at `isError`.
  const isAvailable = isAsked && !isError && data?.available === true;
  return {
    isAvailable,
    isPending: isAsked && isPending,
    gitProviderId: isAvailable ? data.git_provider_id : null,
    refetch,
  };
}
