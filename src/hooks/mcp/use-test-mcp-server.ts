import { useMutation } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { testMcpServer } from "#/api/mcp/test-mcp-server.ts";
import { openSignInWindow, type SignInWindow } from "#/utils/backends/open-sign-in-window.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";

/**
 * Callers show a failure themselves. A dialog saves the server in the `onSuccess` that it hands to
 * `mutate`: nobody calls that any more once the dialog is closed.
 */
export function useTestMcpServer() {
  const signInWindow = useRef<SignInWindow>(null);
  // Still blank, it would later ask for a sign-in that is of no use.
  useEffect(() => () => signInWindow.current?.close(), []);
  const openWindow = () => (signInWindow.current = openSignInWindow());
  return useMutation({
    mutationFn: (server: InstalledMcpServer) => testMcpServer(server, openWindow),
    meta: { disableToast: true },
  });
}
