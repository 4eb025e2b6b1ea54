/*
 * Checks how launcher settings turn into the environments of the web servers, without starting
 * one. The cases spread their changes over one complete base configuration, so each shows the
 * effect of just the settings it names.
 */
import { expect, test } from "vitest";
import type { LauncherConfig } from "./launcher-config.ts";
import { buildDevServerEnv, buildDravWebEnv } from "./web-servers.ts";
import { withTemporaryState } from "./with-temporary-state.ts";

withTemporaryState();

const config: LauncherConfig = {
  ingressPort: 8000,
  agentServerPort: 18000,
  autoBackendPort: 18001,
  frontendPort: 3001,
  vscodePort: 19000,
  vscodeBasePath: "/vscode",
  appViewsPort: 20000,
  tavrelPath: "/app",
  stateDir: "/state",
  tmuxTmpDir: "/state/tmux",
  sessionApiKey: "session",
  secretKey: "secret",
  isPublic: false,
  allowLanSessionKey: false,
  frontendOnly: false,
  backendOnly: false,
  launchFrontend: true,
  launchAgentServer: true,
  launchAutomation: true,
  verbose: false,
  bindHost: "127.0.0.1",
};

// A key that the page may not hold arrives as an empty string, while WEBUI_AUTH_REQUIRED is absent
// unless it is "true". In the last row, without an agent server, no key is handed out and none is
// asked for.
test.each([
  [{}, "session", undefined],
  [{ isPublic: true }, "", "true"],
  [{ bindHost: "0.0.0.0" }, "", "true"],
  [{ bindHost: "0.0.0.0", allowLanSessionKey: true }, "session", undefined],
  [{ launchAgentServer: false }, "", undefined],
])("with %j the page gets the key %j", (changes, key, authRequired) => {
  const env = buildDevServerEnv({ ...config, ...changes });
  expect(env.WEBUI_SESSION_API_KEY).toBe(key);
  expect(env.WEBUI_AUTH_REQUIRED).toBe(authRequired);
});

test("only the ingress hosts the bridge to managed agents, and only behind a key", () => {
  const off = { DRAV_WEB: "0" };
  expect(buildDravWebEnv("static", config)).toEqual(off);
  expect(buildDravWebEnv("ingress", { ...config, dravWebBridge: false })).toEqual(off);
  expect(buildDravWebEnv("ingress", { ...config, sessionApiKey: "" })).toEqual(off);
  // toEqual passes over undefined properties, so DRAV_TOKEN need not be listed as long as the test
  // run's environment has none.
  expect(buildDravWebEnv("ingress", config)).toEqual({
    DRAV_WEB_KEY: "session",
    DRAV_STATE_DIR: "/state",
    VQ_SECRET_KEY: "secret",
  });
});
