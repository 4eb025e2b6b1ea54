import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import type {
  Automation,
  PluginSource,
  PluginSpecPreflight,
  PluginSpecRequest,
} from "#/types/automation.ts";
import { requestAutomation } from "./request-automation.ts";
import { sendDirectly } from "./send-directly.ts";

const PATH = "/v1/plugin-spec";

/** Automations whose program a plugin brings. */
export const pluginSpecCalls = (active: ActiveBackend) => ({
  /** Not `created` when there is one of the same template, which is answered in its place. */
  async createPluginSpecAutomation(
    body: PluginSpecRequest,
  ): Promise<{ automation: Automation; created: boolean }> {
    if (active.backend.kind === "cloud") {
      const request = { method: "POST", path: PATH, body };
      return { automation: await requestAutomation<Automation>(active, request), created: true };
    }
    const { status, answer } = await sendDirectly(active, {
      path: PATH,
      type: "application/json",
      body: JSON.stringify(body),
    });
    return { automation: answer as Automation, created: status === 201 };
  },

  /** What the plugin says of itself. Changes and runs nothing. */
  pluginSpecPreflight: ({ source, ref, repo_path }: PluginSource): Promise<PluginSpecPreflight> =>
    requestAutomation(active, {
      method: "GET",
      path: `${PATH}/preflight`,
      query: { source, ref: ref || undefined, repo_path: repo_path || undefined },
    }),
});
