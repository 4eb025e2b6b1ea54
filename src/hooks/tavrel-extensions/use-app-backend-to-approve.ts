import { useQuery } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { TavrelExtensionsService } from "#/api/tavrel-extensions/tavrel-extensions-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { TAVREL_EXTENSIONS_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** The revision of an app's backend that the user is asked about. It stays as long as the question. */
export function useAppBackendToApprove(name: string, { enabled }: { enabled: boolean }) {
  const active = useActiveBackend();
  const { id, connectionRevision = 0 } = active.backend;
  return useQuery({
    queryKey: [...TAVREL_EXTENSIONS_QUERY_KEYS.all, "to-approve", id, connectionRevision, name],
    queryFn: () => connect(active, TavrelExtensionsService).getBackendStatus(name),
    enabled,
    staleTime: "static",
    gcTime: 0,
    retry: false,
    meta: { disableToast: true },
  });
}
