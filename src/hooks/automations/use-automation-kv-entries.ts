import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AUTOMATION_KV_QUERY_KEY } from "#/hooks/query-keys.ts";
import type { KvChange } from "#/types/automation.ts";
import { limitTasks } from "#/utils/data/limit-tasks.ts";

const KV_KEYS_LIMIT = 100;

/** Each entry is read by itself. */
const kvEntryLimiter = limitTasks(5);

/** What the scripts of an automation have stored, read anew each time that somebody looks. */
export function useAutomationKvEntries(automationId: string) {
  const active = useActiveBackend();
  return useQuery({
    queryKey: [...AUTOMATION_KV_QUERY_KEY, automationId, active.backend.id, active.orgId],
    async queryFn({ signal }) {
      const service = connect(active, AutomationService);
      const { keys, total } = await service.listKvKeys(automationId, { limit: KV_KEYS_LIMIT });
      const entries = await Promise.all(
        keys.map((key) =>
          kvEntryLimiter(() => {
            signal.throwIfAborted();
            return service.getKvEntry(automationId, key);
          }),
        ),
      );
      return { entries, total };
    },
    staleTime: 0,
    gcTime: 0,
    retry: false,
    // What the user has typed belongs to the values that he saw. With newer ones in their place, saving
    // would undo what a run has written since.
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
    meta: { disableToast: true },
  });
}

/** Ends once the page has the store as it is then. */
export function useSetAutomationKvEntries(automationId: string) {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: ({ changes, ifVersion }: { changes: readonly KvChange[]; ifVersion: number }) =>
      connect(active, AutomationService).setKvEntries(automationId, changes, ifVersion),
    onSuccess: () =>
      queryClient.invalidateQueries({ queryKey: [...AUTOMATION_KV_QUERY_KEY, automationId] }),
    meta: { disableToast: true },
  });
}
