import { useInfiniteQuery, useQueryClient } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AUTOMATION_WEBHOOKS_QUERY_KEYS, SETUP_QUERY_KEYS } from "#/hooks/query-keys.ts";
import type { CustomWebhook, NewCustomWebhook } from "#/types/automation.ts";
import { getNextOffset } from "#/utils/data/get-next-offset.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

const CUSTOM_WEBHOOKS_PAGE_SIZE = 50;

/** The user may not see them, or the backend has none. */
export const areWebhooksRefused = (error: unknown): boolean =>
  [403, 404].includes(getHttpStatus(error) ?? 0);

function useWebhooksKey() {
  const { backend, orgId } = useActiveBackend();
  return AUTOMATION_WEBHOOKS_QUERY_KEYS.forScope(
    backend.id,
    orgId,
    backend.connectionRevision ?? 0,
  );
}

/** The event sources that were set up on the active backend. */
export function useCustomWebhooks({ enabled }: { enabled: boolean }) {
  const active = useActiveBackend();
  return useInfiniteQuery({
    queryKey: useWebhooksKey(),
    queryFn: ({ pageParam: offset }) =>
      connect(active, AutomationService).listCustomWebhooks({
        limit: CUSTOM_WEBHOOKS_PAGE_SIZE,
        offset,
      }),
    initialPageParam: 0,
    getNextPageParam: ({ webhooks, total }, _pages, offset) =>
      getNextOffset(offset, webhooks, total),
    select: ({ pages }) => uniqueById(pages.flatMap(({ webhooks }) => webhooks)),
    enabled,
    staleTime: 0,
    retry: (failureCount, error) => failureCount < 1 && !areWebhooksRefused(error),
    // Its page says itself what is wrong.
    meta: { disableToast: true },
  });
}

export function useCustomWebhookChanges() {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  const queryKey = useWebhooksKey();
  const service = connect(active, AutomationService);

  /** Also after a failure: maybe only the answer got lost. */
  function refresh(): Promise<void> {
    // Where automations are set up, the sources are offered.
    void queryClient.invalidateQueries({ queryKey: SETUP_QUERY_KEYS.capabilities() });
    return queryClient.invalidateQueries({ queryKey });
  }

  return {
    /** The secret in the answer waits for no list. */
    create: (webhook: NewCustomWebhook) =>
      service.createCustomWebhook(webhook).finally(() => void refresh()),
    update: (id: string, changes: Partial<CustomWebhook>) =>
      service.updateCustomWebhook(id, changes).finally(refresh),
    remove: (id: string) => service.deleteCustomWebhook(id).finally(refresh),
  };
}
