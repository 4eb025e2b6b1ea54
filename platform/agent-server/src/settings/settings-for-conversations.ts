/*
 * Answers what a conversation has to know of the settings: which profile, model, router, MCP
 * servers, rules and Git identity apply, and which values are secret. Most answers come from a
 * fresh read of the state, while the lists of secret values are kept per file version. A reference
 * can outlive what it names: depending on the method, that ends in a 422, in null or in a fallback
 * to the general settings. Secrets stay sealed in the state and are opened where a result needs
 * the plaintext.
 */
import type { AgentProfile } from "@velquin/agent-server-client";
import { z } from "zod";
import { keepRead, type VersionedFile } from "../../../server-kit/src/files/state-file.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { pickCredentials } from "../../../server-kit/src/secrets/pick-credentials.ts";
import { concealSecrets, replaceSecrets } from "../../../server-kit/src/secrets/sealed-secrets.ts";
import { foreignSecret, type SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { mcpCredentials } from "../mcp/mcp-credentials.ts";
import type { SignIns } from "../mcp/sign-in/keep-sign-ins.ts";
import { addMissingProfiles, projectProfiles } from "./add-missing-profiles.ts";
import { asProjectAgent } from "./as-project-agent.ts";
import { hasProjects } from "./experimental-features.ts";
import { openHeaders } from "./extra-headers.ts";
import { USUAL_IDENTITY } from "./git-defaults.ts";
import { findLlmConfig, isKeySet, toModelAccess, type LlmConfig } from "./llm-profiles.ts";
import { readRunRules } from "./run-rules.ts";
import { findSecret, type StoredSecrets } from "./secret-routes.ts";
import type { SettingsForConversations } from "./settings-store.ts";
import { defaultModel, type StoredSettings } from "./stored-settings.ts";
import type { Subscription } from "./subscription.ts";

/**
 * A missing or malformed section reads as null and doesn't make the whole parse fail.
 */
const section = z.looseObject({}).nullable().catch(null);

/** What the settings say for every agent. */
const AgentBehaviour = z.object({
  condenser: section,
  verification: section,
  agent_context: z.object({ load_memory: z.boolean() }).nullable().catch(null),
});

export function settingsForConversations(
  settings: VersionedFile<StoredSettings>,
  savedSecrets: VersionedFile<StoredSecrets>,
  secrets: SecretBox,
  subscription: Subscription,
  mcpSignIns: SignIns,
  gitDefaults: Record<string, string>,
): SettingsForConversations {
  const current = keepRead(settings);
  let known = { ofSecrets: [] as string[], ofSettings: [] as string[], all: [] as string[] };

  // Uses `replaceSecrets` just to walk the holder: the callback gathers the opened values, and the
  // replaced result is dropped. A text that can't be opened adds "".
  function valuesIn(holder: unknown): string[] {
    const values: string[] = [];
    replaceSecrets(holder, (ciphertext) => {
      values.push(secrets.open(ciphertext) ?? "");
      return null;
    });
    return values;
  }

  const savedValues = keepLast(savedSecrets, valuesIn);
  const valuesInSettings = keepLast(settings, (state) => {
    const { llm, verification, mcp_config } = state.agent_settings;
    // Opened as a whole, because `mcpCredentials` picks from the servers' plaintext further down.
    const servers = replaceSecrets(mcp_config, (text) => secrets.open(text));
    const { agent_profiles, llm_profiles, provider_connections } = state;
    const models = [llm, ...llm_profiles.map(({ config }) => config)];
    // Headers are blanked here so that `valuesIn` doesn't gather every one of them. They are
    // opened separately below, and `pickCredentials` chooses among them.
    const keys = models.map((config) => ({ ...config, extra_headers: null }));
    const headers = models.flatMap(({ extra_headers }) =>
      Object.entries(openHeaders(extra_headers, secrets)),
    );
    return [
      ...valuesIn([keys, verification, agent_profiles, provider_connections]),
      ...pickCredentials(headers),
      ...Object.values(servers).flatMap(mcpCredentials),
      ...mcpSignIns.secretsIn(state),
    ];
  });

  return {
    // Returns nothing when all is well and throws at the first reference that is gone. A profile
    // without `mcp_server_refs` has no server to lose, and the router matters only to a non-ACP
    // profile with the switching tool enabled.
    checkAgentProfile(id) {
      const state = settings.read();
      const profile = findProfile(state, id);
      if (!profile) throw gone("agent profile", id);
      const servers = state.agent_settings.mcp_config;
      // `Object.hasOwn` keeps a reference such as "toString" from being found on the prototype.
      const lostServer = profile.mcp_server_refs?.find((key) => !Object.hasOwn(servers, key));
      if (lostServer) throw gone("MCP server", lostServer);
      if (profile.agent_kind === "acp" || !profile.enable_classify_and_switch_llm_tool) return;
      const router = profile.meta_profile_ref;
      if (router && !state.meta_profiles.some(({ name }) => name === router)) {
        throw gone("model router", router);
      }
    },

    modelAccess(llm) {
      const state = settings.read();
      // A string names a stored profile, possibly by a former name; an object is taken as the
      // config itself.
      const config = typeof llm === "string" ? namedLlmConfig(state, llm) : llm;
      if (config.auth_type !== "subscription") return toModelAccess(config, state, secrets);
      // Null is no failure here: the subscription is connected, and there is no model access to
      // hand over.
      if (subscription.isConnected()) return null;
      throw new ApiError(
        422,
        "Connect your ChatGPT subscription before starting a conversation with this LLM profile.",
      );
    },

    modelName: (llmProfileName) =>
      namedLlmConfig(settings.read(), llmProfileName).model ?? defaultModel,

    llmOfAgent(llmProfileName) {
      const state = settings.read();
      const llm = llmConfigOf(state, llmProfileName);
      // Refuses only if there is no LLM profile, no key and no base URL; a base URL without a key
      // is enough. Once any profile exists, an unknown name quietly gets the general LLM config
      // from `llmConfigOf`.
      if (state.llm_profiles.length > 0 || isKeySet(llm, secrets) || llm.base_url) return llm;
      throw new ApiError(
        422,
        "No language model is set up yet. Add an LLM profile in the agent's settings, then send your message again.",
      );
    },

    llmProfileNames: () => settings.read().llm_profiles.map(({ name }) => name),

    modelRouter(name) {
      const routers = settings.read().meta_profiles;
      // Without a name, the first router in alphabetical order is taken: "b" and "a" give "a".
      // `toSorted` works on a copy, so the order in the state stays as it is.
      const router = name
        ? routers.find((candidate) => candidate.name === name)
        : routers.toSorted((a, b) => a.name.localeCompare(b.name))[0];
      if (router) return router.config;
      if (name) throw gone("model router", name);
      throw new ApiError(422, "There is no model router. Add one in the agent's settings.");
    },

    hasProjects: () => hasProjects(current().experimental_features),

    projectProfileId(part, chosenId) {
      // Has to come before the read, so that a profile added here can be found by its name below.
      // That name is the fallback when `chosenId` matches nothing.
      addMissingProfiles(settings, secrets);
      const { agent_profiles } = settings.read();
      const profile =
        agent_profiles.find(({ id }) => id === chosenId) ??
        agent_profiles.find(({ name }) => name === projectProfiles[part]);
      if (!profile) throw gone("agent profile", projectProfiles[part]);
      return profile.id;
    },

    runRules: () => readRunRules(settings.read().conversation_settings),

    // Settings without a readable `agent_context` count as no notes.
    keepsNotes: () =>
      AgentBehaviour.parse(settings.read().agent_settings).agent_context?.load_memory ?? false,

    disabledSkills() {
      const { agent_profiles, app_preferences } = settings.read();
      // The profile named "default" decides if it is of the kind "velquin"; otherwise the app
      // preferences do.
      const usual = agent_profiles.find(({ name }) => name === "default");
      const names = usual?.agent_kind === "velquin" ? usual : app_preferences;
      return names.disabled_skills ?? [];
    },

    gitIdentity() {
      const { git_user_name: name, git_user_email: email } = settings.read().app_preferences;
      // The page also saves what it has shown, which nobody has typed.
      const isNameTyped = name && name !== USUAL_IDENTITY.name;
      const isEmailTyped = email && email !== USUAL_IDENTITY.email;
      // Later spreads win, so a typed name or email replaces the default. One that is empty or
      // still the usual one spreads nothing and leaves `gitDefaults` in force.
      return {
        ...gitDefaults,
        ...(isNameTyped && { GIT_AUTHOR_NAME: name, GIT_COMMITTER_NAME: name }),
        ...(isEmailTyped && { GIT_AUTHOR_EMAIL: email, GIT_COMMITTER_EMAIL: email }),
      };
    },

    ownAgentProfile(id) {
      const state = settings.read();
      const profile = findProfile(state, id);
      // Null stands both for an unknown id and for a profile of another kind.
      if (profile?.agent_kind !== "velquin") return null;
      // Each section is taken whole: a profile with its own `condenser` gets nothing from the
      // general one, not even for fields that it lacks.
      const usual = AgentBehaviour.parse(state.agent_settings);
      return {
        ...profile,
        condenser: profile.condenser ?? usual.condenser,
        verification: profile.verification ?? usual.verification,
      };
    },

    agentProfile(id) {
      const state = settings.read();
      const profile = findProfile(state, id);
      if (!profile) return null;
      const isAcp = profile.agent_kind === "acp";
      // The same MCP servers appear twice: `acpLaunch` holds them with opened secrets, for ACP
      // agents alone, while `mcpConfig` holds them concealed. Don't pass the first on where the
      // second is meant.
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
      };
    },

    mcpSignIns,

    mcpServers: (names) => mcpServersOf(settings.read(), { mcp_server_refs: names }),

    // Throws where `secret` would give null, so a caller can't go on with a value that didn't
    // open.
    decrypt(value) {
      const text = secrets.open(value);
      if (text === null) throw foreignSecret();
      return text;
    },

    // Hands out a URL for each secret in place of its value. The path must match the GET route
    // that serves a single secret.
    secretLookups() {
      const lookups = savedSecrets.read().secrets.map(({ name, description }) => [
        name,
        {
          kind: "LookupSecret",
          url: `/api/settings/secrets/${encodeURIComponent(name)}`,
          description: description ?? "",
        },
      ]);
      return Object.fromEntries(lookups);
    },

    secret: (name) => findSecret(savedSecrets, secrets, name),

    secretValues() {
      const ofSecrets = savedValues();
      const ofSettings = valuesInSettings();
      // Compared by identity: `keepLast` returns the same array until it has read a new version.
      // Unchanged files therefore also give the same `all` array again.
      if (ofSecrets !== known.ofSecrets || ofSettings !== known.ofSettings) {
        known = { ofSecrets, ofSettings, all: [...ofSecrets, ...ofSettings] };
      }
      return known.all;
    },
  };
}

/**
 * Gives what could last be read: agents at work need not stop because somebody is editing the file. While
 * it can't be read, nobody gets a secret out of it either.
 */
function keepLast<State>(
  file: VersionedFile<State>,
  read: (state: State) => string[],
): () => string[] {
  let known = { version: "", values: [] as string[] };
  return () => {
    // Taken before the read. If the file changes in between, newer values are kept under the older
    // version and the next call reads again; the other way round, old values could pass for
    // current.
    const version = file.version();
    try {
      // If the read throws, `known` keeps its old version too, so the next call tries again. Until
      // a first read succeeds, the list is empty.
      if (version !== known.version) known = { version, values: read(file.read()) };
    } catch {
      // The history can be read and written to all the same.
    }
    return known.values;
  };
}

function findProfile(state: StoredSettings, id: string): AgentProfile | undefined {
  const profile = state.agent_profiles.find((other) => other.id === id);
  return profile && asProjectAgent(state, profile);
}

const gone = (kind: string, name: string) =>
  new ApiError(
    422,
    `The ${kind} "${name}" no longer exists. Choose another in the agent's settings.`,
  );

/** Finds an LLM profile also by a name that it had before. */
const findLlm = (state: StoredSettings, name: string): LlmConfig | null =>
  findLlmConfig(state, name) ?? findLlmConfig(state, state.former_llm_profile_names[name] ?? "");

/**
 * For callers that need exactly this profile; `llmConfigOf` falls back to the general config
 * instead.
 */
function namedLlmConfig(state: StoredSettings, name: string): LlmConfig {
  const config = findLlm(state, name);
  if (!config) throw gone("LLM profile", name);
  return config;
}

const llmConfigOf = (state: StoredSettings, profileName: string): LlmConfig =>
  findLlm(state, profileName) ?? state.agent_settings.llm;

function mcpServersOf(
  state: StoredSettings,
  { mcp_server_refs }: Pick<AgentProfile, "mcp_server_refs">,
) {
  // Given references decide alone, even for a server with `enabled: false`, and an empty list
  // gives no servers. Without references, each server counts that isn't switched off explicitly.
  const servers = Object.entries(state.agent_settings.mcp_config).filter(([key, server]) =>
    mcp_server_refs ? mcp_server_refs.includes(key) : server.enabled !== false,
  );
  return Object.fromEntries(servers);
}
