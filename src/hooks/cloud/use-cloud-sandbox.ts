/*
 * Looks up one sandbox on the active backend through the batch endpoint, and stays idle without an
 * id or where sandboxes aren't offered.
 */
import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { batchGetCloudSandboxes } from "#/api/cloud/sandbox-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";

/** Null for a sandbox that the active cloud doesn't know. */
export function useCloudSandbox(sandboxId: string | null) {
  const { backend, orgId } = useActiveBackend();
  return useQuery({
    ...CONFIG_CACHE_OPTIONS,
    queryKey: ["cloud", "sandbox", backend.id, orgId, sandboxId],
    // A query function mustn't resolve to undefined, so an empty result becomes null.
    queryFn: async () => (await batchGetCloudSandboxes(sandboxId ? [sandboxId] : []))[0] ?? null,
    enabled: offers(backend, "sandboxes") && sandboxId !== null,
  });
}
