// @vitest-environment jsdom
import { SettingsClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import {
  storeTelemetryConsent,
  type TelemetryChoice,
} from "#/services/telemetry/telemetry-consent.ts";
import { prepareDravSandbox } from "./prepare-sandbox.ts";

const SCRIPT_ROUTE = "/api/bash/execute_bash_command";

test("gives a session its tools and a key, but restarts no server whose agent is at work", async () => {
  const server = await openTestAgentServer({ apiKey: "" });
  const { host } = server.backend;
  const settings = new SettingsClient({ host });
  const readTools = async () => (await settings.getSettings()).agent_settings.tools;

  async function prepare(execution_status: string) {
    // The search reports a single conversation with the given status. The script's answer is
    // "ready" and not "restarting", so the preparation doesn't pause and wait for the server to
    // come back.
    await server.setFaults(
      { method: "GET", path: "/api/conversations/search", body: { items: [{ execution_status }] } },
      { method: "POST", path: SCRIPT_ROUTE, body: { stdout: "ready\n" } },
    );
    // The server keeps the requests of earlier calls too, so only those after this count belong to
    // the call under test.
    const before = (await server.getRequests()).length;
    await prepareDravSandbox(host, "session");
    const asked = (await server.getRequests()).slice(before);
    return asked.some(({ path }) => path === SCRIPT_ROUTE);
  }

  // Work in progress holds back only the key script; the tools are written all the same, as the
  // next check shows.
  expect(await prepare("running")).toBe(false);
  expect(await readTools()).toMatchObject([
    { name: "terminal", params: { terminal_type: "subprocess" } },
    { name: "file_editor" },
    { name: "task_tracker" },
    { name: "browser_tool_set" },
  ]);
  // An empty list is still an answer. Only absent tools are filled in, so the second preparation
  // must leave it empty.
  await settings.updateSettings({ agent_settings_diff: { tools: [] } });
  expect(await prepare("finished")).toBe(true);
  expect(await readTools()).toEqual([]);
});

test("gives a session the user's answer about analytics, unless it has one", async () => {
  const { host } = (await openTestAgentServer({ apiKey: "" })).backend;
  const settings = new SettingsClient({ host });
  async function prepareWith(consent: TelemetryChoice | null) {
    storeTelemetryConsent(consent);
    await prepareDravSandbox(host, "session");
    const { misc_settings } = await settings.getSettings();
    return misc_settings?.app_preferences?.user_consents_to_analytics;
  }
  // Without a choice on the page nothing is written, so the server still has no boolean here.
  expect(await prepareWith(null)).not.toBeTypeOf("boolean");
  expect(await prepareWith("denied")).toBe(false);
  // The "denied" of the call before is already stored on the server and outlasts the page's new
  // choice. This holds only in this order.
  expect(await prepareWith("granted")).toBe(false);
});
