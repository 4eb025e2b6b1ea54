/*
 * Answers a handful of requests about the deployment from fixed data: client configuration, Slack
 * and Jira link state, marketplaces, plugins and an MCP test. Nothing is stored, so posting a
 * plugin leaves later listings empty. Having no link is told in two ways: Slack by a body with
 * `connected: false`, Jira by a bare 404.
 */
import type {
  InstalledPlugins,
  LocalPlugins,
  McpTestResponse,
  PluginsMarketplace,
} from "@velquin/agent-server-client";
import { delay, http, HttpResponse } from "msw";
import type { WebClientConfig } from "#/api/option-service.ts";
import { refuse } from "./refuse.ts";

/** What a deployment offers besides models and settings. */
export const deploymentHandlers = [
  http.get("*/api/v1/web-client/config", () => {
    // Built per request so that `updated_at` is the time of the answer; the other values stay the
    // same.
    const config: WebClientConfig = {
      feature_flags: { hide_llm_settings: false, hide_users_page: false },
      providers_configured: [],
      maintenance_start_time: null,
      recaptcha_site_key: null,
      faulty_models: [],
      error_message: null,
      updated_at: new Date().toISOString(),
    };
    return HttpResponse.json(config);
  }),
  http.get("*/slack/status", () => HttpResponse.json({ connected: false })),
  http.get("*/integration/jira/workspaces/link", () => new HttpResponse(null, { status: 404 })),
  // As from an agent server that keeps none: the page then shows its own catalogue.
  http.get("*/api/marketplaces", () => refuse(404, "Not Found")),
  http.get("*/api/plugins/marketplace", () =>
    HttpResponse.json<PluginsMarketplace>({ plugins: [] }),
  ),
  http.get("*/api/plugins/installed", () => HttpResponse.json<InstalledPlugins>({ plugins: [] })),
  http.post("*/api/plugins", () => HttpResponse.json<LocalPlugins>({ plugins: [] })),
  http.post("*/api/mcp/test", async () => {
    // Without an argument msw picks a realistic wait in a browser, so the pending state can be
    // seen.
    await delay();
    const answer: McpTestResponse = { ok: true, tools: ["mock_tool"] };
    return HttpResponse.json(answer);
  }),
];
