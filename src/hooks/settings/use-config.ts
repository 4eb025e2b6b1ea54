import { queryOptions, useQuery } from "@tanstack/react-query";
import {
  isAgentServerAuthError,
  isAgentServerUnavailableError,
} from "#/api/agent-server-compatibility/agent-server-errors.ts";
import { OptionService } from "#/api/option-service.ts";
import { CONFIG_CACHE_OPTIONS, QUERY_KEYS } from "#/hooks/query-keys.ts";

const MAX_RETRIES = 3;

export const configOptions = queryOptions({
  ...CONFIG_CACHE_OPTIONS,
  queryKey: QUERY_KEYS.WEB_CLIENT_CONFIG,
  queryFn: () => OptionService.getConfig(),
  // The user can mend these, and should be told at once.
  retry: (failures, error) =>
    failures < MAX_RETRIES &&
    !isAgentServerUnavailableError(error) &&
    !isAgentServerAuthError(error),
  // Whoever types a new key may go to another window to copy it: the form has to stay.
  refetchOnWindowFocus: ({ state }) => !isAgentServerAuthError(state.error),
  meta: { disableToast: true },
});

/** Also tells whether the active agent server can be used: see `OptionService`. */
export function useConfig({ enabled = true }: { enabled?: boolean } = {}) {
  return useQuery({ ...configOptions, enabled });
}
