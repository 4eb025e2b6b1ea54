import type { QueryClient } from "@tanstack/react-query";

/**
 * Tells the user of a change that failed in the background, just as the query client tells of any
 * mutation that fails.
 */
export function reportFailedChange(queryClient: QueryClient, error: unknown): void {
  const failed = queryClient
    .getMutationCache()
    .build(queryClient, { mutationFn: () => Promise.reject(error), networkMode: "always" });
  failed.execute(undefined).catch(() => {});
}
