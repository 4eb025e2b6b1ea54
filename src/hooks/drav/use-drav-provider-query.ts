import { useQuery, useQueryClient } from "@tanstack/react-query";
import { getDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { DRAV_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** Sessions pause, wake and end without the page. */
const REFETCH_INTERVAL_MS = 10_000;

type Options<Answer> = {
  queryKey: readonly unknown[];
  queryFn: () => Promise<Answer>;
  enabled: boolean;
  refetchIntervalMs?: number | undefined;
};

/** Follows what the provider of hosted agents answers. */
export function useDravProviderQuery<Answer>({
  queryFn,
  refetchIntervalMs = REFETCH_INTERVAL_MS,
  enabled,
  queryKey,
}: Options<Answer>) {
  const queryClient = useQueryClient();
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey,
    queryFn: async () => {
      try {
        return await queryFn();
      } catch (error) {
        // The provider may no longer accept the sign-in.
        void queryClient.invalidateQueries({ queryKey: DRAV_QUERY_KEYS.authState });
        throw error;
      }
    },
    enabled: enabled && getDravBridge() !== null,
    staleTime: refetchIntervalMs,
    refetchInterval: refetchIntervalMs,
  });
}
