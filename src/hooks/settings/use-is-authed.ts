import { useQuery } from "@tanstack/react-query";
import { CONFIG_CACHE_OPTIONS, QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** Screens wait for it before they show what needs a sign-in. A refused request makes it load anew. */
export function useIsAuthed() {
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    ...CONFIG_CACHE_OPTIONS,
    queryKey: QUERY_KEYS.AUTHENTICATED,
    queryFn: () => true,
  });
}
