/*
 * Reads, changes, checks and starts the git sync of the active backend's automations. The status
 * lives in one query per backend and organisation: a changed configuration is written straight
 * into it, a started sync has it fetched anew, and a check leaves it alone.
 */
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { GIT_SYNC_STATUS_QUERY_KEY } from "#/hooks/query-keys.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import type { GitSyncChange } from "#/types/automation.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

const STALE_MS = 10_000;
const MAX_RETRIES = 2;

/** Its page says itself what is wrong. */
const QUIET = { disableToast: true };

function useStatusKey() {
  const { backend, orgId } = useActiveBackend();
  return [...GIT_SYNC_STATUS_QUERY_KEY, backend.id, orgId];
}

type GitSyncStatusOptions = { enabled?: boolean; refetchInterval?: number | false };

/** How the automations are kept in a git repository. */
export function useGitSyncStatus({
  enabled = true,
  refetchInterval = false,
}: GitSyncStatusOptions = {}) {
  const active = useActiveBackend();
  return useQuery({
    queryKey: useStatusKey(),
    queryFn: () => connect(active, AutomationService).getGitSyncStatus(),
    enabled,
    refetchInterval,
    staleTime: STALE_MS,
    // The count starts at 0, so a request that fails without an HTTP status is repeated after the
    // first and the second failure, three attempts in all. An error with a status is an answer
    // from the server and is not retried.
    retry: (failures, error) => failures < MAX_RETRIES && getHttpStatus(error) === undefined,
    meta: QUIET,
  });
}

export function useUpdateGitSyncConfig() {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  const queryKey = useStatusKey();
  const { trackGitSyncConfigUpdated } = useTracking();
  return useMutation({
    mutationFn: (change: GitSyncChange) =>
      connect(active, AutomationService).updateGitSyncConfig(change),
    async onSuccess(status) {
      // One that began before would put the old settings back.
      await queryClient.cancelQueries({ queryKey });
      // The answer to the update is itself the new status, so it can be shown without another
      // request.
      queryClient.setQueryData(queryKey, status);
      trackGitSyncConfigUpdated({ backendKind: active.backend.kind });
    },
    meta: QUIET,
  });
}

/** Asks whether the repository can be reached. Saves nothing. */
export function useCheckGitSyncConfig() {
  const active = useActiveBackend();
  return useMutation({
    mutationFn: (change: GitSyncChange) =>
      connect(active, AutomationService).checkGitSyncConfig(change),
    meta: QUIET,
  });
}

export function useTriggerGitSync() {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  const { trackGitSyncTriggered } = useTracking();
  return useMutation({
    mutationFn: () => connect(active, AutomationService).triggerGitSync(),
    onSuccess() {
      // The bare prefix matches the status of each backend and organisation in the cache; those in
      // use are fetched again at once. The mutation does not wait for that.
      void queryClient.invalidateQueries({ queryKey: GIT_SYNC_STATUS_QUERY_KEY });
      trackGitSyncTriggered({ backendKind: active.backend.kind });
    },
    meta: QUIET,
  });
}
