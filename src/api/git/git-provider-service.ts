import { SettingsClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";

/** The saved secret that holds the address of the user's own GitLab. */
const GITLAB_HOST_SECRET = "GITLAB_HOST";

/** The address without what doesn't belong to it, such as a password; null when it is none. */
function normalizeConfiguredBaseUrl(value: string): string | null {
  const text = value.trim();
  const address = text.includes("://") ? text : `https://${text}`;
  if (!URL.canParse(address)) return null;
  const { protocol, origin, pathname } = new URL(address);
  return /^https?:$/.test(protocol) ? origin + pathname.replace(/\/+$/, "") : null;
}

async function readGitlabHost(): Promise<string | null> {
  const client = new SettingsClient(getAgentServerClientOptions());
  const { secrets } = await client.listSecrets();
  const isSaved = secrets.some(({ name }) => name === GITLAB_HOST_SECRET);
  return isSaved ? client.getSecret(GITLAB_HOST_SECRET) : null;
}

/** The git hosts that the user runs himself, as the secrets of the agent server tell. */
export const GitProviderService = {
  /** Null also when it can't be read: the public address then holds. */
  async resolveConfiguredBaseUrl(provider: string): Promise<string | null> {
    if (provider !== "gitlab" || isCloudActive()) return null;
    const value = await readGitlabHost().catch(() => null);
    return value && normalizeConfiguredBaseUrl(value);
  },

  /** Whose host it is; null for one that isn't configured. */
  async detectConfiguredProvider(host: string): Promise<string | null> {
    const address = await GitProviderService.resolveConfiguredBaseUrl("gitlab");
    return address && new URL(address).hostname === host.toLowerCase() ? "gitlab" : null;
  },
};
