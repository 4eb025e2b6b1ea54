import type { AgentProfile } from "@velquin/agent-server-client";
import { ApiError } from "../http/route.ts";
import { findLlmConfig, toModelAccess, type LlmConfig } from "./llm-profiles.ts";
import { foreignSecret, type SecretBox } from "./secret-box.ts";
import { concealSecrets, replaceSecrets } from "./secret-fields.ts";
import { findSecret, type StoredSecrets } from "./secret-routes.ts";
import type { SettingsForConversations } from "./settings-store.ts";
import type { VersionedFile } from "./state-file.ts";
import { defaultModel, type StoredSettings } from "./stored-settings.ts";

export function settingsForConversations(
  settings: VersionedFile<StoredSettings>,
  savedSecrets: VersionedFile<StoredSecrets>,
  secrets: SecretBox,
): SettingsForConversations {
  let known = { version: "", values: [] as string[] };

  function readSecretValues(): string[] {
    const { agent_settings, llm_profiles, provider_connections } = settings.read();
    const holders = [savedSecrets.read(), agent_settings.llm, llm_profiles, provider_connections];
    const values: string[] = [];
    replaceSecrets(holders, (ciphertext) => {
      values.push(secrets.open(ciphertext) ?? "");
      return null;
    });
    return values;
  }

  return {
    checkAgentProfile(id) {
      const state = settings.read();
      const profile = findProfile(state, id);
      if (!profile) throw gone("agent profile", id);
      const servers = state.agent_settings.mcp_config;
      const lostServer = profile.mcp_server_refs?.find((key) => !Object.hasOwn(servers, key));
      if (lostServer) throw gone("MCP server", lostServer);
      if (profile.agent_kind === "acp" || !profile.enable_classify_and_switch_llm_tool) return;
      const router = profile.meta_profile_ref;
      if (router && !state.meta_profiles.some(({ name }) => name === router)) {
        throw gone("model router", router);
      }
    },

    modelAccess({ agentProfileId, llmProfileName }) {
      const state = settings.read();
      if (llmProfileName) return toModelAccess(namedLlmConfig(state, llmProfileName), secrets);
      if (!agentProfileId) return toModelAccess(state.agent_settings.llm, secrets);
      const profile = findProfile(state, agentProfileId);
      if (!profile) throw gone("agent profile", agentProfileId);
      if (profile.agent_kind === "acp") return null;
      return toModelAccess(llmConfigOf(state, profile.llm_profile_ref), secrets);
    },

    modelName: (llmProfileName) =>
      namedLlmConfig(settings.read(), llmProfileName).model ?? defaultModel,

    agentProfile(id) {
      const state = settings.read();
      const profile = findProfile(state, id);
      if (!profile) return null;
      const isAcp = profile.agent_kind === "acp";
      return {
        id,
        revision: profile.revision,
        agentKind: profile.agent_kind,
        acpServer: isAcp ? profile.acp_server : null,
        acpModel: isAcp ? profile.acp_model : null,
        acpLaunch: isAcp
          ? {
              ...profile,
              mcpServers: replaceSecrets(mcpServersOf(state, profile), (text) =>
                secrets.open(text),
              ),
            }
          : null,
        secretRefs: profile.secret_refs,
        // "acp-managed" tells the page that the choice is the agent's own.
        model: isAcp
          ? (profile.acp_model ?? "acp-managed")
          : (llmConfigOf(state, profile.llm_profile_ref).model ?? defaultModel),
        mcpConfig: concealSecrets(mcpServersOf(state, profile), null, secrets),
        systemMessageSuffix: isAcp ? null : profile.system_message_suffix,
      };
    },

    decrypt(value) {
      const text = secrets.open(value);
      if (text === null) throw foreignSecret();
      return text;
    },

    secret: (name) => findSecret(savedSecrets, secrets, name),

    secretValues() {
      const version = `${settings.version()} ${savedSecrets.version()}`;
      if (version !== known.version) known = { version, values: readSecretValues() };
      return known.values;
    },
  };
}

const findProfile = (state: StoredSettings, id: string) =>
  state.agent_profiles.find((profile) => profile.id === id);

const gone = (kind: string, name: string) =>
  new ApiError(
    422,
    `The ${kind} "${name}" no longer exists. Choose another in the agent's settings.`,
  );

function namedLlmConfig(state: StoredSettings, name: string): LlmConfig {
  const config = findLlmConfig(state, name);
  if (!config) throw gone("LLM profile", name);
  return config;
}

/** Where an agent names an LLM profile that is gone, the active one steps in. */
const llmConfigOf = (state: StoredSettings, profileName: string): LlmConfig =>
  findLlmConfig(state, profileName) ?? state.agent_settings.llm;

function mcpServersOf(state: StoredSettings, { mcp_server_refs }: AgentProfile) {
  const servers = Object.entries(state.agent_settings.mcp_config).filter(([key, server]) =>
    mcp_server_refs ? mcp_server_refs.includes(key) : server.enabled !== false,
  );
  return Object.fromEntries(servers);
}
