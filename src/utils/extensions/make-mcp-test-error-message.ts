import type { McpErrorKind } from "@velquin/agent-server-client";
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import type { InstalledMcpServer } from "./mcp-config.ts";

/** What the user is told of a test or sign-in that has failed. */
export function makeMcpTestErrorMessage(
  t: TFunction,
  kind: McpErrorKind,
  error: string,
  serverType?: InstalledMcpServer["type"],
): string {
  switch (kind) {
    case "timeout":
      // A program has no address to be checked.
      return serverType === "stdio"
        ? t(I18nKey.MCP$TEST_ERROR_UNKNOWN, { error })
        : t(I18nKey.MCP$TEST_ERROR_TIMEOUT);
    case "authorization":
      return t(I18nKey.MCP$TEST_ERROR_AUTHORIZATION);
    case "credentials":
      return t(I18nKey.MCP$TEST_ERROR_CREDENTIALS, { error });
    case "connection":
      return serverType === "stdio"
        ? t(I18nKey.MCP$TEST_ERROR_STDIO_START, { error })
        : t(I18nKey.MCP$TEST_ERROR_CONNECTION, { error });
    default:
      return t(I18nKey.MCP$TEST_ERROR_UNKNOWN, { error });
  }
}
