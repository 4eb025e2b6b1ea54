/*
 * Adds, changes and removes single MCP servers in the agent settings, for the HTTP routes and,
 * with the same `add`, for marketplaces. Each write is turned into a diff with one key under
 * `mcp_config` and handed to `applyAgentSettingsDiff` within `settings.update`. The routes for
 * adding and changing answer with the server as it is then stored, its secrets concealed.
 */
import { isDeepStrictEqual } from "node:util";
import { z } from "zod";
import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type ApiRequest, type Route } from "../../../server-kit/src/http/route.ts";
import { concealSecrets, replaceSecrets } from "../../../server-kit/src/secrets/sealed-secrets.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import type { McpServers } from "../extensions/installer.ts";
import { applyAgentSettingsDiff } from "./apply-agent-settings-diff.ts";
import type { StoredSettings } from "./stored-settings.ts";

type Server = Record<string, unknown>;

const entrySchema = z.record(z.string(), z.unknown());

/**
 * Each changes one of the servers that stand in the agent settings, by the rules of those. Who has lost
 * an answer sends the same again: that changes nothing, and is no mistake.
 */
export function openMcpServers(
  settings: StateFile<StoredSettings>,
  secrets: SecretBox,
): { routes: Route[]; forMarketplaces: McpServers } {
  // A null change removes the server, as nulls do inside `mcp_config`.
  const apply = (to: StoredSettings["agent_settings"], key: string, change: Server | null) =>
    applyAgentSettingsDiff(to, { mcp_config: { [key]: change } }, secrets);
  // Lets servers be compared by the text of their secrets instead of by ciphertext.
  const open = (server: Server | undefined) =>
    replaceSecrets(server, (ciphertext) => secrets.open(ciphertext));

  function add({ agent_settings }: StoredSettings, key: string, entry: Server): void {
    const { mcp_config: stored } = agent_settings;
    // Applied to an empty map, so that the entry comes out as a new server would, with nothing
    // merged in from a stored one of that key.
    const { mcp_config: added } = apply({ ...agent_settings, mcp_config: {} }, key, entry);
    // The key comes from the path: with `in`, a name like "constructor" would seem to be taken.
    if (!Object.hasOwn(stored, key)) agent_settings.mcp_config = { ...stored, ...added };
    else if (!isDeepStrictEqual(open(stored[key]), open(added[key]))) {
      throw new ApiError(409, `There is an MCP server "${key}" already.`);
    }
  }

  function change(state: StoredSettings, key: string, patch: Server): void {
    // Without this check a patch for an unknown key would be stored as a new server.
    if (!Object.hasOwn(state.agent_settings.mcp_config, key)) {
      throw new ApiError(404, `There is no MCP server "${key}".`);
    }
    state.agent_settings = apply(state.agent_settings, key, patch);
  }

  const keyOf = ({ params }: ApiRequest) => params.key ?? "";
  const route = (method: "POST" | "PATCH", step: typeof add) =>
    jsonRoute(method, "/api/settings/mcp/:key", async (request) => {
      const sent = await readBody(request, entrySchema);
      const server = settings.update((state) => {
        step(state, keyOf(request), sent);
        // After a repeated `add` this is the server that was there already.
        return state.agent_settings.mcp_config[keyOf(request)];
      });
      return concealSecrets(server, null, secrets);
    });

  const routes = [
    route("POST", add),
    route("PATCH", change),
    jsonRoute("DELETE", "/api/settings/mcp/:key", (request) => {
      settings.update((state) => {
        state.agent_settings = apply(state.agent_settings, keyOf(request), null);
      });
      return { success: true };
    }),
  ];
  return {
    routes,
    forMarketplaces: {
      // As stored, not concealed like the answers of the routes.
      list: () => settings.read().agent_settings.mcp_config,
      add: (key, server) => settings.update((state) => add(state, key, server)),
    },
  };
}
