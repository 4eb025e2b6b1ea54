/*
 * Stands in for the page while its server can't be used: it opens the list of backends in recovery
 * mode and meanwhile keeps looking for the server. One polling query refetches the health of the
 * active backend; the other reads the configuration and puts it into the shared cache, where
 * whoever watches that key sees it. Closing the list starts another look by hand.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { clearCachedAgentServerInfo } from "#/api/agent-server-compatibility/agent-server-info.ts";
import { isCloudBackendApiKeyOrNetworkHealthError } from "#/api/backend-registry/health-errors.ts";
import { getBackendHealthEntry } from "#/api/backend-registry/health-store.ts";
import { getEffectiveLocalBackend } from "#/api/backend-registry/active-backend-store.ts";
import { OptionService } from "#/api/option-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { BACKEND_HEALTH_QUERY_KEYS, QUERY_KEYS } from "#/hooks/query-keys.ts";
import { LaterManageBackendsModal } from "./later-manage-backends-modal.tsx";

const LOOK_AGAIN_AFTER_MS = 2000;
const LOOK_AGAIN_AT_CLOUD_AFTER_MS = 15_000;

/** A server that was only restarted should not need the user. */
function useReturnToServer(): void {
  const queryClient = useQueryClient();
  const { backend } = useActiveBackend();
  const { lastError } = getBackendHealthEntry(backend.id) ?? {};
  useQuery({
    queryKey: ["cloud-return", backend.id, backend.connectionRevision ?? 0],
    // What matters is the refetch of the health queries; true is returned only because a query
    // function may not resolve to undefined.
    queryFn: async () => {
      const queryKey = BACKEND_HEALTH_QUERY_KEYS.forBackend(backend.id);
      await queryClient.refetchQueries({ queryKey });
      return true;
    },
    // It is no longer asked by itself. One that wants a key will go on wanting it.
    enabled: isCloudBackendApiKeyOrNetworkHealthError(lastError),
    refetchInterval: LOOK_AGAIN_AT_CLOUD_AFTER_MS,
    gcTime: 0,
  });
  useQuery({
    queryKey: ["agent-server-return", backend.id, backend.connectionRevision ?? 0],
    queryFn: async () => {
      const config = await OptionService.getConfig();
      // Reached only on success, so a failed attempt leaves the cached configuration alone and the
      // next one follows two seconds later.
      queryClient.setQueryData(QUERY_KEYS.WEB_CLIENT_CONFIG, config);
      return config;
    },
    enabled: getEffectiveLocalBackend() !== null,
    refetchInterval: LOOK_AGAIN_AFTER_MS,
    gcTime: 0,
    retry: false,
    meta: { disableToast: true },
  });
}

export function MissingAgentServerScreen() {
  const queryClient = useQueryClient();
  useReturnToServer();

  function lookAgain() {
    if (!getEffectiveLocalBackend()) return;
    // Cleared before the invalidation, so that the refetch it sets off doesn't meet what was
    // remembered of the server.
    clearCachedAgentServerInfo();
    void queryClient.invalidateQueries({ queryKey: QUERY_KEYS.WEB_CLIENT_CONFIG });
  }

  return (
    <main data-testid="agent-server-onboarding-screen" className="h-full">
      <LaterManageBackendsModal recoveryMode onClose={lookAgain} />
    </main>
  );
}
