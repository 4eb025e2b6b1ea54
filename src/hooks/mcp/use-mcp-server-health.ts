import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  getMcpServerHealthKey,
  type McpHealthState,
  useMcpHealthStore,
} from "#/stores/mcp-health-store.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";

const UNCHECKED: McpHealthState = { status: "unchecked" };

/** What the last test of a server has told. `probeMcpServerHealth` begins a new one. */
export function useMcpServerHealth(server: InstalledMcpServer): McpHealthState {
  const key = getMcpServerHealthKey(server, useActiveBackend());
  return useMcpHealthStore((state) => state[key]) ?? UNCHECKED;
}
