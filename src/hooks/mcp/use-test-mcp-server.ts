import { useMutation } from "@tanstack/react-query";
import { testMcpServer } from "#/api/mcp/test-mcp-server.ts";

/**
 * Callers show a failure themselves. A dialog saves the server in the `onSuccess` that it hands to
 * `mutate`: nobody calls that any more once the dialog is closed.
 */
export const useTestMcpServer = () =>
  useMutation({ mutationFn: testMcpServer, meta: { disableToast: true } });
