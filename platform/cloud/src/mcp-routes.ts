import { mask, sealSecrets } from "../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import { McpServerSetup } from "../../agent-server/src/mcp/mcp-server-setup.ts";
import { keepSignIns } from "../../agent-server/src/mcp/sign-in/keep-sign-ins.ts";
import { mcpTestRoutes } from "../../agent-server/src/settings/mcp-test-routes.ts";
import { secretFields } from "../../agent-server/src/settings/secret-fields.ts";
import { currentSettings } from "./organization-memory.ts";

/** Tries MCP servers out, and signs members in to them. */
export const mcpRoutes = (secrets: SecretBox) =>
  mcpTestRoutes({
    secrets,
    home: null,
    signIns: keepSignIns(currentSettings, secrets),
    base: "/api/v1/mcp",
    restore(server, name = "") {
      const stored = currentSettings.read().agent_settings.mcp_config[name];
      const saved = McpServerSetup.safeParse(stored).data;
      if (!stored || saved?.type === "stdio") return server;
      const { Authorization, ...headers } = server.headers ?? {};
      // Pages send a sign-in as the header that it comes to, of which they aren't shown the token.
      return Authorization === `Bearer ${mask}` && saved?.auth?.strategy === "oauth2"
        ? { ...server, headers, auth: saved.auth }
        : sealSecrets(server, { fields: secretFields.mcpServer, stored, secrets });
    },
  });
