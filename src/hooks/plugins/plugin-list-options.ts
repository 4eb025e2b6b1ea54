import { shouldRetryTransientError } from "#/query-client-config.ts";

/**
 * Whatever changes plugins makes their lists stale. One that can't be read counts as empty, but isn't
 * kept as such: the next screen asks again.
 */
export const PLUGIN_LIST_OPTIONS = {
  staleTime: 600_000,
  refetchOnWindowFocus: false,
  retry: shouldRetryTransientError,
};
