/*
 * Adds MCP servers and saved secrets to a conversation that exists already. The attach functions
 * choose what to send and the post functions how to send it: a cloud gets names and looks up the
 * values itself, while an agent server gets the values. Both layers ask for themselves whether a
 * cloud is active, so the form chosen in the first has to fit the backend found in the second.
 */
import {
  AgentServerClient,
  type McpConfig,
  type Secret,
  type SecretSummary,
} from "@velquin/agent-server-client";
import { buildCustomSecrets } from "#/api/agent-server-adapter/custom-secrets.ts";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { hasRedactedMcpSecretLeaf, parseMcpConfig } from "#/utils/extensions/mcp-config.ts";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { postToCloud } from "./configure-conversation.ts";
import { openActiveClient } from "./conversation-runtime.ts";

type McpAdditions = {
  mcp_servers?: McpConfig;
  /** Servers of the user's settings, which only a cloud looks up by itself. */
  mcp_server_names?: string[];
};

export async function postConversationMcp(
  conversationId: string,
  additions: McpAdditions,
): Promise<void> {
  if (isCloudActive()) {
    await postToCloud(conversationId, "mcp", additions);
    return;
  }
  const client = new AgentServerClient(getAgentServerClientOptions());
  try {
    // An agent server gets definitions alone: mcp_server_names is left out, and additions without
    // mcp_servers become an empty object.
    await client.post(`/api/conversations/${encodePathSegment(conversationId)}/mcp`, {
      mcp_servers: additions.mcp_servers ?? {},
    });
  } finally {
    // Runs after a failed request too, while the error still reaches the caller.
    client.close();
  }
}

/** Adds a server of the user's settings, with the credential that the settings keep for it. */
export async function attachInstalledMcpServer(
  conversationId: string,
  serverKey: string,
): Promise<void> {
  if (isCloudActive()) {
    await postConversationMcp(conversationId, { mcp_server_names: [serverKey] });
    return;
  }
  // Remembered before the wait for the settings, so that a switch of backend in the meantime can
  // be noticed below.
  const active = getActiveBackend();
  // What the page shows of the settings has a mask in place of each credential.
  const { agent_settings } = await SettingsService.fetchSettingsFromApi("encrypted");
  // Looks at own keys, so a server key such as "constructor" finds nothing instead of an inherited
  // member.
  const server = getOwn(parseMcpConfig(agent_settings.mcp_config), serverKey);
  // Posting a masked server would give the conversation the mask as if it were the credential. An
  // unknown server ends in the same message.
  if (!server || hasRedactedMcpSecretLeaf(server)) {
    throw new Error(i18n.t(I18nKey.CHAT$CONVERSATION_CONFIGURATION_FAILED));
  }
  // Has to stand between the fetch and the post: otherwise the credential of one backend could go
  // to another that became active meanwhile.
  assertActiveEnvironment(active);
  await postConversationMcp(conversationId, { mcp_servers: { [serverKey]: server } });
}

type SecretAdditions = {
  secrets?: Record<string, Secret>;
  /** Saved secrets, which only a cloud looks up by itself. */
  secret_names?: string[];
};

export async function postConversationSecrets(
  conversationId: string,
  additions: SecretAdditions,
): Promise<void> {
  await (isCloudActive()
    ? postToCloud(conversationId, "secrets", additions)
    : openActiveClient().updateSecrets(conversationId, { secrets: additions.secrets ?? {} }));
}

export async function attachSavedSecrets(
  conversationId: string,
  saved: SecretSummary[],
): Promise<void> {
  // With nothing to attach, no request is made on either kind of backend.
  if (saved.length === 0) return;
  await postConversationSecrets(
    conversationId,
    isCloudActive()
      ? { secret_names: saved.map(({ name }) => name) }
      : { secrets: buildCustomSecrets(saved) },
  );
}
