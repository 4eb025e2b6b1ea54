/*
 * Serves the settings of the current organisation as one answer and takes changes to them as
 * diffs. In both directions the app preferences lie at the top level, beside the agent and
 * conversation settings. A save first refuses whole settings, then applies its parts to one draft
 * within a single update, so an error in one part keeps the others back too. The schemas, the web
 * client's configuration and the git providers are handed out as they are.
 */
import { z } from "zod";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../server-kit/src/http/route.ts";
import { isRecord } from "../../server-kit/src/json/is-record.ts";
import { concealSecrets, sealSecrets } from "../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import { applyAgentSettingsDiff } from "../../agent-server/src/settings/apply-agent-settings-diff.ts";
import {
  agentSettingsSchema,
  conversationSettingsSchema,
} from "../../agent-server/src/settings/settings-schemas.ts";
import type { StoredSettings } from "../../agent-server/src/settings/stored-settings.ts";
import { secretFields } from "../../agent-server/src/settings/secret-fields.ts";
import type { CloudState } from "./cloud-state.ts";
import { currentSettings } from "./organization-memory.ts";

type AgentSettings = StoredSettings["agent_settings"];

const anyRecord = z.record(z.string(), z.unknown());
/** Whatever is neither of the two is an app preference. */
const Update = z.looseObject({
  agent_settings_diff: anyRecord.optional(),
  conversation_settings_diff: anyRecord.optional(),
});

export function settingsRoutes(state: CloudState, secrets: SecretBox): Route[] {
  function readSettings() {
    const { agent_settings, conversation_settings, app_preferences } = currentSettings.read();
    // The preferences are spread first, so that one named like a field below cannot replace it.
    return {
      ...app_preferences,
      agent_settings: concealSecrets(agent_settings, null, secrets),
      conversation_settings,
      llm_api_key_set: Boolean(agent_settings.llm.api_key),
      search_api_key_set: false,
      provider_tokens_set: {},
    };
  }

  async function saveSettings(request: ApiRequest) {
    const body = await request.json();
    if (!body) throw new ApiError(400, "Empty body", null);
    // Update is a loose object and would take a whole agent_settings for an app preference, so
    // such keys are caught before it. Object() keeps the in operator from throwing on a body that
    // is a bare number or string.
    const whole = ["agent_settings", "conversation_settings"].filter((key) => key in Object(body));
    if (whole.length > 0) {
      const error = "Use *_diff nested settings payloads";
      throw new ApiError(422, error, { error, keys: whole });
    }
    const update = await readBody(request, Update);
    const { agent_settings_diff, conversation_settings_diff, ...preferences } = update;
    currentSettings.update((settings) => {
      if (agent_settings_diff) {
        const { agent_settings } = settings;
        settings.agent_settings = changeAgentSettings(agent_settings, agent_settings_diff, secrets);
      }
      // A missing diff changes nothing. The merge goes one level deep: a nested object in the diff
      // replaces the stored one whole.
      Object.assign(settings.conversation_settings, conversation_settings_diff);
      Object.assign(settings.app_preferences, preferences);
    });
    return null;
  }

  return [
    jsonRoute("GET", "/api/v1/settings", readSettings),
    jsonRoute("POST", "/api/v1/settings", saveSettings),
    jsonRoute("GET", "/api/v1/settings/agent-schema", () => agentSettingsSchema),
    jsonRoute("GET", "/api/v1/settings/conversation-schema", () => conversationSettingsSchema),
    jsonRoute("GET", "/api/v1/web-client/config", () => state.config),
    jsonRoute("GET", "/oauth/git-providers", () => state.git_providers),
  ];
}

/** MCP servers without a null among them are the whole new list, else changes to the old one. */
function changeAgentSettings(
  stored: AgentSettings,
  diff: Record<string, unknown>,
  secrets: SecretBox,
): AgentSettings {
  // With servers a and b stored, { a: null } is a change and leaves b, while { a: {...} } is a
  // whole list and leaves only a. An empty record holds no null either, so it clears the list.
  const servers = diff.mcp_config;
  if (!isRecord(servers) || Object.values(servers).includes(null)) {
    return applyAgentSettingsDiff(stored, diff, secrets);
  }
  // Masked secrets find their value in the old list before it goes.
  const sealed = sealSecrets(diff, { fields: secretFields.agentSettings, stored, secrets });
  // The merge starts from an empty list, so servers that the diff does not name fall away, while
  // the other agent settings still build on the stored ones.
  return applyAgentSettingsDiff({ ...stored, mcp_config: {} }, sealed, secrets);
}
