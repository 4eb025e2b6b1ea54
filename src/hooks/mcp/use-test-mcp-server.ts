import { useMutation } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { testMcpServer } from "#/api/mcp/test-mcp-server.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";

/**
 * Callers show a failure themselves. A dialog saves the server in the `onSuccess` that it hands to
 * `mutate`: nobody calls that any more once the dialog is closed, which also ends a sign-in.
 */
export function useTestMcpServer() {
  const run = useRef<AbortController>(null);
  useEffect(() => () => run.current?.abort(), []);
  return useMutation({
    mutationFn(server: InstalledMcpServer) {
      run.current = new AbortController();
      return testMcpServer(server, run.current.signal);
    },
    meta: { disableToast: true },
  });
}
