import { useQuery, useQueryClient } from "@tanstack/react-query";
import { lazy, Suspense } from "react";
import { clearCachedAgentServerInfo } from "#/api/agent-server-compatibility/agent-server-info.ts";
import { getEffectiveLocalBackend } from "#/api/backend-registry/active-backend-store.ts";
import { OptionService } from "#/api/option-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUERY_KEYS } from "#/hooks/query-keys.ts";

const ManageBackendsModal = lazy(async () => {
  const { ManageBackendsModal } =
    await import("#/components/blocks/backends/manage-backends-modal.tsx");
  return { default: ManageBackendsModal };
});

const LOOK_AGAIN_AFTER_MS = 2000;

/** A server that was only restarted should not need the user. */
function useReturnToServer(): void {
  const queryClient = useQueryClient();
  const { backend } = useActiveBackend();
  useQuery({
    queryKey: ["agent-server-return", backend.id, backend.connectionRevision ?? 0],
    queryFn: async () => {
      const config = await OptionService.getConfig();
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
    clearCachedAgentServerInfo();
    void queryClient.invalidateQueries({ queryKey: QUERY_KEYS.WEB_CLIENT_CONFIG });
  }

  return (
    <main data-testid="agent-server-onboarding-screen" className="h-full">
      <Suspense>
        <ManageBackendsModal recoveryMode onClose={lookAgain} />
      </Suspense>
    </main>
  );
}
