import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { TavrelExtensionsService } from "#/api/tavrel-extensions/tavrel-extensions-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { TAVREL_EXTENSIONS_QUERY_KEYS } from "#/hooks/query-keys.ts";

const REFRESHED_EVERY_MS = 3000;

/** How the backend of an app is, and the way to take its secrets away. */
export function useAppBackend(name: string) {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  const { id, connectionRevision = 0 } = active.backend;
  const queryKey = [...TAVREL_EXTENSIONS_QUERY_KEYS.all, "backend", id, connectionRevision, name];
  const service = connect(active, TavrelExtensionsService);

  const revocation = useMutation({
    // An answer that is on its way tells of the time before.
    onMutate: () => queryClient.cancelQueries({ queryKey }),
    mutationFn: () => service.revokeBackendSecrets(name),
    onSuccess: async (status) => {
      await queryClient.cancelQueries({ queryKey });
      queryClient.setQueryData(queryKey, status);
      // The app may be disabled now.
      await queryClient.invalidateQueries({ queryKey: TAVREL_EXTENSIONS_QUERY_KEYS.lists });
    },
    meta: { disableToast: true },
  });

  const { data, isError, isPending } = useQuery({
    queryKey,
    queryFn: () => service.getBackendStatus(name),
    refetchInterval: REFRESHED_EVERY_MS,
    enabled: !revocation.isPending,
    retry: false,
    meta: { disableToast: true },
  });
  return { status: isError ? undefined : data, isPending, revocation };
}
