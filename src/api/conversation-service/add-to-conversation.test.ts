// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { attachInstalledMcpServer, attachSavedSecrets } from "./add-to-conversation.ts";
import { getConversationMcpConfig } from "./configure-conversation.ts";
import { openTestConversation } from "./open-test-conversation.ts";

test("an installed MCP server comes with its credential, and never with a mask for it", async () => {
  const { id, backend, received } = await openTestConversation();
  // The definitions differ in the credential alone, so a comparison shows which form of it was
  // sent: the stored token, an encrypted one or a mask.
  const server = (value: string) => ({
    transport: "http" as const,
    url: "https://docs.example/mcp",
    auth: { strategy: "bearer" as const, value },
  });
  await SettingsService.createMcpServer("docs", server("the token"));
  const getSent = () => received.filter(({ line }) => line === `POST /api/conversations/${id}/mcp`);

  await attachInstalledMcpServer(id, "docs");
  const [sent] = getSent();
  const { mcp_servers } = JSON.parse(sent?.body ?? "");
  // The settings were asked for in encrypted form, so the token saved above goes out as a sealed
  // value and not as plain text.
  expect(mcp_servers).toEqual({ docs: server(expect.stringMatching(/^vq-secret\./)) });
  expect(await getConversationMcpConfig(id)).toHaveProperty("docs");

  const failure = I18nKey.CHAT$CONVERSATION_CONFIGURATION_FAILED;
  const masked = { agent_settings: { mcp_config: { docs: server("**********") } } };
  // From here on the settings request is answered with a mask in place of the credential.
  await fetch(`${backend.host}/api/stand-in/faults`, {
    method: "PUT",
    headers: { "X-Session-API-Key": backend.apiKey },
    body: JSON.stringify({ faults: [{ method: "GET", path: "/api/settings", body: masked }] }),
  });
  await expect(attachInstalledMcpServer(id, "docs")).rejects.toThrow(failure);
  // Plain objects inherit "constructor", so a lookup that followed the prototype chain would find
  // a function here instead of no server.
  await expect(attachInstalledMcpServer(id, "constructor")).rejects.toThrow(failure);
  // Still the request of the first attach: both refusals come before anything is posted.
  expect(getSent()).toHaveLength(1);
});

test("a cloud is told only the names of what it stores itself", async () => {
  const { planAnswer, getRequests } = await openTestCloud();
  await planAnswer("POST", "/api/v1/app-conversations/a/mcp", 200, {});
  await planAnswer("POST", "/api/v1/app-conversations/a/secrets", 200, {});
  await attachInstalledMcpServer("a", "docs");
  // An empty list sends nothing, which is why two bodies are expected below for three calls.
  await attachSavedSecrets("a", []);
  await attachSavedSecrets("a", [{ name: "KEY" }]);
  const changes = (await getRequests()).filter(({ path }) =>
    path.includes("/app-conversations/a/"),
  );
  expect(changes.map(({ body }) => body)).toEqual([
    { mcp_server_names: ["docs"] },
    { secret_names: ["KEY"] },
  ]);
});
