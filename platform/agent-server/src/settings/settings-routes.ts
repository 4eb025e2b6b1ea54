/*
 * Serves the settings, their schemas and the experimental features, and takes changes to them. A
 * PATCH of the settings carries up to three diffs; they are checked first, then merged into the
 * state in a single update, and the answer is built from a new read. Agent settings leave only
 * through `concealSecrets`. Refusals of the settings body share one form of 400.
 */
import { z } from "zod";
import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import { concealSecrets } from "../../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { applyAgentSettingsDiff } from "./apply-agent-settings-diff.ts";
import { checkWholeNumbers } from "./check-whole-numbers.ts";
import { listExperimentalFeatures } from "./experimental-features.ts";
import { isKeySet } from "./llm-profiles.ts";
import { agentSettingsSchema, conversationSettingsSchema } from "./settings-schemas.ts";
import { appPreferencesSchema, type StoredSettings } from "./stored-settings.ts";

const anyRecord = z.record(z.string(), z.unknown());

const updateSchema = z.object({
  agent_settings_diff: anyRecord.nullish(),
  conversation_settings_diff: anyRecord.nullish(),
  misc_settings_diff: z.object({ app_preferences: appPreferencesSchema.nullish() }).nullish(),
});

/**
 * Spread beneath the stored preferences, so that a client finds each of these keys even if it was
 * never set.
 */
const firstPreferences = {
  language: null,
  user_consents_to_analytics: null,
  enable_sound_notifications: null,
  git_user_name: null,
  git_user_email: null,
  title_llm_profile: null,
  disabled_skills: [],
};

export function settingsRoutes(settings: StateFile<StoredSettings>, secrets: SecretBox): Route[] {
  // The request is passed on to `concealSecrets`; after a PATCH there is null in its place.
  function answerSettings(request: ApiRequest | null) {
    const { agent_settings, conversation_settings, app_preferences } = settings.read();
    return {
      agent_settings: concealSecrets(agent_settings, request, secrets),
      conversation_settings,
      llm_api_key_is_set: isKeySet(agent_settings.llm, secrets),
      misc_settings: { app_preferences: { ...firstPreferences, ...app_preferences } },
    };
  }

  async function updateSettings(request: ApiRequest) {
    const body = await request.json();
    // A JSON body of `null` also ends here, before the schema sees it.
    if (!body) throw refusal("Empty body");
    const update = updateSchema.safeParse(body);
    if (!update.success) throw refusal(z.prettifyError(update.error));
    const { agent_settings_diff, conversation_settings_diff, misc_settings_diff } = update.data;
    // Only missing or null diffs count as not provided. An empty object is truthy, so `{}` as a
    // diff passes and changes nothing by itself.
    if (!agent_settings_diff && !conversation_settings_diff && !misc_settings_diff) {
      throw refusal(
        "At least one of agent_settings_diff, conversation_settings_diff, or misc_settings_diff must be provided",
      );
    }
    // Both checks stand before the update, so if one throws, no part of the request has been
    // stored.
    checkWholeNumbers(agentSettingsSchema, agent_settings_diff);
    checkWholeNumbers(conversationSettingsSchema, conversation_settings_diff);
    settings.update((state) => {
      const { agent_settings, conversation_settings, app_preferences } = state;
      if (agent_settings_diff) {
        state.agent_settings = applyAgentSettingsDiff(agent_settings, agent_settings_diff, secrets);
      }
      // A shallow merge: a key in the diff replaces the whole stored value, nested objects
      // included. A missing or null diff spreads nothing.
      state.conversation_settings = { ...conversation_settings, ...conversation_settings_diff };
      state.app_preferences = mergePreferences(
        app_preferences,
        misc_settings_diff?.app_preferences ?? {},
      );
    });
    return answerSettings(null);
  }

  const listFeatures = () => listExperimentalFeatures(settings.read().experimental_features);

  async function switchFeature(request: ApiRequest) {
    const { key = "" } = request.params;
    const { enabled } = await readBody(request, z.object({ enabled: z.boolean() }));
    // Looked up before anything is written, so a key that isn't in the list can't get into the
    // state.
    const feature = listFeatures().find((known) => known.key === key);
    if (!feature) throw new ApiError(404, "Unknown feature");
    settings.update((state) => {
      state.experimental_features[key] = enabled;
    });
    // `feature` was read before the update and may hold the old flag, hence the override.
    return { ...feature, enabled };
  }

  return [
    jsonRoute("GET", "/api/settings", answerSettings),
    jsonRoute("PATCH", "/api/settings", updateSettings),
    jsonRoute("GET", "/api/settings/agent-schema", () => agentSettingsSchema),
    jsonRoute("GET", "/api/settings/conversation-schema", () => conversationSettingsSchema),
    jsonRoute("GET", "/api/settings/experimental", listFeatures),
    jsonRoute("PATCH", "/api/settings/experimental/:key", switchFeature),
  ];
}

const refusal = (error: string) => new ApiError(400, error, { error });

type Preferences = StoredSettings["app_preferences"];

/**
 * Changes win key by key, and keys that they don't name stay. `workspace_file_discovery` is merged
 * one level deeper: stored `{a: 1, b: 2}` with the change `{b: 3}` gives `{a: 1, b: 3}`, where the
 * plain spread would lose `a`.
 */
function mergePreferences(stored: Preferences, changes: Preferences): Preferences {
  const merged = { ...stored, ...changes };
  // Only the directory that changed is sent.
  const directories = changes.workspace_file_discovery;
  if (directories) {
    merged.workspace_file_discovery = { ...stored.workspace_file_discovery, ...directories };
  }
  return merged;
}
