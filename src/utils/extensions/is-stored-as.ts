import { REDACTED_MCP_SECRET_VALUE } from "./mcp-config.ts";

/** Whether a backend has stored what it was sent, as far as it shows it. */
export function isStoredAs(sent: unknown, stored: unknown): boolean {
  if (stored === REDACTED_MCP_SECRET_VALUE) return true;
  if (typeof sent !== "object" || typeof stored !== "object") return sent === stored;
  const fields = Object.entries(Object(sent));
  return (
    fields.length === Object.keys(Object(stored)).length &&
    fields.every(([key, value]) => isStoredAs(value, Object(stored)[key]))
  );
}
