/*
 * Sends a new provider connection to the service and, on success only, invalidates the queries
 * under the shared connections key. The callback returns that promise; without the return, the
 * mutation would settle while the lists are still being read.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { CreateProviderConnectionRequest } from "@velquin/agent-server-client";
import { ProviderConnectionsService } from "#/api/llm-profiles/provider-connections-service.ts";
import { PROVIDER_CONNECTIONS_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** Settles once the lists on the screen hold the new connection. */
export function useCreateProviderConnection() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (connection: CreateProviderConnectionRequest) =>
      ProviderConnectionsService.create(connection),
    onSuccess: () =>
      queryClient.invalidateQueries({ queryKey: PROVIDER_CONNECTIONS_QUERY_KEYS.all }),
    meta: { disableToast: true },
  });
}
