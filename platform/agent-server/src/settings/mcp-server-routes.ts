import { z } from "zod";
import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import { concealSecrets } from "../../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { applyAgentSettingsDiff } from "./apply-agent-settings-diff.ts";
import type { StoredSettings } from "./stored-settings.ts";

const entrySchema = z.record(z.string(), z.unknown());

/** Each changes one of the servers that stand in the agent settings, by the rules of those. */
export function mcpServerRoutes(settings: StateFile<StoredSettings>, secrets: SecretBox): Route[] {
  function changeServer(key: string, change: Record<string, unknown> | null, exists: boolean) {
    const server = settings.update((state) => {
      if (Object.hasOwn(state.agent_settings.mcp_config, key) !== exists) {
        throw exists
          ? new ApiError(404, `There is no MCP server "${key}".`)
          : new ApiError(409, `There is an MCP server "${key}" already.`);
      }
      const diff = { mcp_config: { [key]: change } };
      state.agent_settings = applyAgentSettingsDiff(state.agent_settings, diff, secrets);
      return state.agent_settings.mcp_config[key];
    });
    return concealSecrets(server, null, secrets);
  }

  const keyOf = ({ params }: ApiRequest) => params.key ?? "";

  return [
    jsonRoute("POST", "/api/settings/mcp/:key", async (request) =>
      changeServer(keyOf(request), await readBody(request, entrySchema), false),
    ),
    jsonRoute("PATCH", "/api/settings/mcp/:key", async (request) =>
      changeServer(keyOf(request), await readBody(request, entrySchema), true),
    ),
    jsonRoute("DELETE", "/api/settings/mcp/:key", (request) => {
      changeServer(keyOf(request), null, true);
      return { success: true };
    }),
  ];
}
