import { CONFIG_CACHE_OPTIONS } from "./query-keys.ts";

/** For what a screen can do without: a failure is neither tried again nor shown. */
export const QUIET_QUERY_OPTIONS = {
  staleTime: CONFIG_CACHE_OPTIONS.staleTime,
  retry: false,
  meta: { disableToast: true },
};
