/*
 * Keeps one settings object in memory and answers for it under two addresses, which differ in the
 * form of their answers and in what they accept. Updates come as diffs that mergeSettings lays
 * over the stored object, and the result takes its place. Answers pass the agent settings through
 * getAgentSettings, which hides the LLM key unless a header asks for it. Through
 * applyLlmToSettings other modules can put a whole LLM configuration into the same object.
 */
import type { LlmConfig, SettingsUpdate } from "@velquin/agent-server-client";
import { delay, http, HttpResponse } from "msw";
import { DEFAULT_SETTINGS, type Settings } from "#/api/settings/settings.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { REDACTED_MCP_SECRET_VALUE as MASKED_KEY } from "#/utils/extensions/mcp-config.ts";
import {
  AGENT_SETTINGS_SCHEMA,
  CONVERSATION_SETTINGS_SCHEMA,
  DEFAULT_MODEL,
} from "./settings-schemas.ts";

type Fields = Record<string, unknown>;
type StoredSettings = Settings & { misc_settings?: { app_preferences?: Fields } };

/**
 * Cloned, because nested objects would otherwise be shared with DEFAULT_SETTINGS, which the app
 * uses too.
 */
let stored: StoredSettings = {
  ...structuredClone(DEFAULT_SETTINGS),
  provider_tokens_set: {},
  agent_settings_schema: AGENT_SETTINGS_SCHEMA,
  conversation_settings_schema: CONVERSATION_SETTINGS_SCHEMA,
  agent_settings: {
    ...structuredClone(DEFAULT_SETTINGS.agent_settings),
    verification: { critic_enabled: false, enable_iterative_refinement: false },
    llm: { ...DEFAULT_SETTINGS.agent_settings.llm, api_key: null, model: DEFAULT_MODEL },
    condenser: { enable_default_condenser: true, condenser_max_size: null },
    tool_concurrency_limit: 1,
  },
};

/**
 * Laid under the stored preferences when these are read, so the answer names each of them even
 * before one is saved.
 */
const APP_PREFERENCES = {
  language: null,
  // Settings are forgotten at each reload, and nobody wants to be asked every time.
  user_consents_to_analytics: false,
  enable_sound_notifications: null,
  git_user_name: null,
  git_user_email: null,
  title_llm_profile: null,
  disabled_skills: [],
};

/** As if the server had encrypted the key of that name. */
export const createMockCiphertext = (name: string) => `mock-encrypted:${name}`;

/** What an activated profile leaves in the settings. */
export function applyLlmToSettings(llm: LlmConfig, llm_api_key_set: boolean): void {
  // Replaces the whole LLM part, so fields that the given one lacks are gone. The clone keeps the
  // caller's object apart from the store.
  const agent_settings = { ...stored.agent_settings, llm: structuredClone(llm) };
  stored = { ...stored, agent_settings, llm_api_key_set };
}

/**
 * Merges records field by field at each depth and replaces anything else. If `llm` holds the model
 * "a" and the key "k", a diff with the model "b" alone keeps "k". A null in the diff is stored as
 * null and does not remove the field. Neither argument is changed.
 */
function mergeDeep(fields: Fields, diff: Fields): Fields {
  const merged = { ...fields };
  for (const [key, value] of Object.entries(diff)) {
    const old = merged[key];
    merged[key] = isRecord(old) && isRecord(value) ? mergeDeep(old, value) : value;
  }
  return merged;
}

/**
 * Returns a new object and leaves storing it to the caller. Agent settings are merged at all
 * depths, conversation settings only at the top, where a nested value is replaced whole. A missing
 * diff leaves its part as it was.
 */
function mergeSettings(update: SettingsUpdate): StoredSettings {
  const { agent_settings_diff, conversation_settings_diff } = update;
  return {
    ...stored,
    agent_settings: mergeDeep(stored.agent_settings, agent_settings_diff ?? {}),
    conversation_settings: { ...stored.conversation_settings, ...conversation_settings_diff },
  };
}

/**
 * Without an exposure a stored key comes out masked; "encrypted" gives "mock-encrypted:settings"
 * and "plaintext" the key itself. If there is no key, nothing is masked, so a client does not
 * mistake the mask for a key that is set.
 */
function getAgentSettings(exposure: string | null = null) {
  const { llm, ...rest } = stored.agent_settings;
  if (!llm?.api_key || exposure === "plaintext") return stored.agent_settings;
  const api_key = exposure === "encrypted" ? createMockCiphertext("settings") : MASKED_KEY;
  return { ...rest, llm: { ...llm, api_key } };
}

export const settingsHandlers = [
  http.get("*/api/settings", async ({ request }) => {
    // The pattern also fits the addresses of other services that end alike.
    if (new URL(request.url).pathname.split("/").filter(Boolean).length > 2) return undefined;
    await delay();
    return HttpResponse.json({
      agent_settings: getAgentSettings(request.headers.get("X-Expose-Secrets")),
      conversation_settings: stored.conversation_settings,
      llm_api_key_is_set: stored.llm_api_key_set || Boolean(stored.agent_settings.llm?.api_key),
      misc_settings: {
        app_preferences: { ...APP_PREFERENCES, ...stored.misc_settings?.app_preferences },
      },
    });
  }),
  http.patch<never, SettingsUpdate | null>("*/api/settings", async ({ request }) => {
    await delay();
    const update = await request.json();
    if (!update) return HttpResponse.json({ error: "Empty body" }, { status: 400 });
    const { agent_settings_diff, conversation_settings_diff, misc_settings_diff } = update;
    // An empty object counts as given, so only a body without any of the three diffs is turned
    // away.
    if (!agent_settings_diff && !conversation_settings_diff && !misc_settings_diff) {
      const error =
        "At least one of agent_settings_diff, conversation_settings_diff, or misc_settings_diff must be provided";
      return HttpResponse.json({ error }, { status: 400 });
    }
    stored = mergeSettings(update);
    // Looks at the merged settings, so it has to follow the merge. A blank key does not raise the
    // flag.
    if (agent_settings_diff && stored.agent_settings.llm?.api_key?.trim()) {
      stored.llm_api_key_set = true;
    }
    if (misc_settings_diff?.app_preferences) {
      const old = stored.misc_settings?.app_preferences;
      // A preference that the update leaves out keeps its value.
      stored.misc_settings = { app_preferences: { ...old, ...misc_settings_diff.app_preferences } };
    }
    return HttpResponse.json({
      agent_settings: getAgentSettings(),
      conversation_settings: stored.conversation_settings,
      llm_api_key_is_set: stored.llm_api_key_set,
      misc_settings: stored.misc_settings ?? { app_preferences: {} },
    });
  }),
  http.get("*/api/v1/settings", async () => {
    await delay();
    return HttpResponse.json({ ...stored, agent_settings: getAgentSettings() });
  }),
  http.post<never, (SettingsUpdate & Fields) | null>("*/api/v1/settings", async ({ request }) => {
    await delay();
    const update = await request.json();
    if (!update) return HttpResponse.json(null, { status: 400 });
    // Whole nested settings are refused before anything is stored, and the answer lists the keys
    // that were at fault.
    const keys = ["agent_settings", "conversation_settings"].filter((key) => key in update);
    if (keys.length > 0) {
      const error = "Use *_diff nested settings payloads";
      return HttpResponse.json({ error, keys }, { status: 422 });
    }
    // The diffs are taken out because mergeSettings deals with them, and the schemas so that a
    // client that sends back what it has read cannot overwrite them. The remaining fields go in at
    // the top level as they are.
    const {
      agent_settings_diff: _agent,
      conversation_settings_diff: _conversation,
      agent_settings_schema: _agentSchema,
      conversation_settings_schema: _conversationSchema,
      ...fields
    } = update;
    stored = { ...mergeSettings(update), ...fields };
    return HttpResponse.json(null);
  }),
  ...["*/api/settings", "*/api/v1/settings"].flatMap((path) => [
    http.get(`${path}/agent-schema`, async () => {
      await delay();
      return HttpResponse.json(AGENT_SETTINGS_SCHEMA);
    }),
    http.get(`${path}/conversation-schema`, async () => {
      await delay();
      return HttpResponse.json(CONVERSATION_SETTINGS_SCHEMA);
    }),
  ]),
];
