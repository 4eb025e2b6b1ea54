/*
 * Reads the integrations configuration of the active backend and caches it per backend and
 * connection revision. The organisation isn't part of the key, so all organisations of a cloud
 * share one answer, as do the hooks that call this one.
 */
import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { fetchCloudIntegrationsConfig } from "#/api/cloud/integrations-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** What the active cloud offers; stays without data on a local backend. */
export function useCloudIntegrationsConfig({ enabled = true } = {}) {
  const { backend } = useActiveBackend();
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["cloud-providers-configured", backend.id, backend.connectionRevision ?? 0],
    queryFn: fetchCloudIntegrationsConfig,
    enabled: enabled && offers(backend, "integrations"),
  });
}
