/*
 * Runs the loading and validation of agent server information against a test server whose answers,
 * delays and failures each test sets. The loader works on the active backend and fills a cache,
 * while the validator takes a backend as its argument and asks for the settings before the
 * version. Cache and sign-in flag are shared by the whole module, so they are reset before each
 * test.
 */
import { beforeEach, expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { getUserFacingConnectionErrorMessage } from "#/utils/errors/user-facing-error.ts";
import { isAgentServerAuthError, isDefinitiveLocalBackendError } from "./agent-server-errors.ts";
import {
  clearCachedAgentServerInfo,
  getCachedAgentServerInfo,
  getCachedAgentServerVersion,
  loadAgentServerInfo,
  validateLocalBackend,
} from "./agent-server-info.ts";

/**
 * The first backend becomes the active one and the rest are only registered. Called with nothing,
 * it leaves neither a backend nor a selection.
 */
const activate = (...backends: Backend[]) => {
  setRegisteredBackends(() => backends);
  setActiveBackendSelection(backends[0] ? { backendId: backends[0].id, orgId: null } : null);
};

beforeEach(() => {
  // Only the exact value true demands a key, so undefined switches the settings request of the
  // loader off.
  globalThis.__AGENT_TAVREL_AUTH_REQUIRED__ = undefined;
  clearCachedAgentServerInfo();
});

test("an agent server is only worked with when it is new enough", async () => {
  const server = await openTestAgentServer();
  activate(server.backend);
  await expect(loadAgentServerInfo()).resolves.toMatchObject({ version: "1.69.0" });
  expect(getCachedAgentServerVersion()).toBe("1.69.0");

  const tooOld =
    "Agent Tavrel requires agent-server 1.64.0 or newer; this backend is running 1.63.9. Please upgrade the agent-server backend.";
  const unknown = (reported: string) =>
    `Could not determine this backend's agent-server version.${reported} Agent Tavrel requires agent-server 1.64.0 or newer, but this backend did not return a valid version from /server_info. Restart or rebuild the agent-server backend, then try again.`;
  // 1.63.9 can be compared and loses on its minor number, 63 against 64, so the verdict is final.
  // The others can't be compared: nothing was reported, " Unknown " is trimmed but still wins over
  // the valid sdk_version, and "1.64" lacks a patch number.
  for (const [info, message, isDecided] of [
    [{ version: "1.63.9" }, tooOld, true],
    [{ version: null, sdk_version: null }, unknown(""), false],
    [{ version: " Unknown ", sdk_version: "1.69.0" }, unknown(' It reported "Unknown".'), false],
    [{ version: "1.64" }, unknown(' It reported "1.64".'), false],
  ] as const) {
    await server.setInfo(info);
    const failure = await loadAgentServerInfo().catch((error: unknown) => error);
    expect(failure).toMatchObject({ message, details: message, noBackendConfigured: false });
    expect(isDefinitiveLocalBackendError(failure)).toBe(isDecided);
    // The successful load above filled the cache, so the first round shows that a refused version
    // empties it.
    expect(getCachedAgentServerInfo()).toBeNull();
    await expect(validateLocalBackend(server.backend, 4000)).rejects.toThrow(message);
  }
  // With version null, sdk_version counts. The leading v and the build suffix don't affect the
  // comparison, which gives 0 and passes, yet both stay in the returned text.
  await server.setInfo({ version: null, sdk_version: "v1.64.0+build.7" });
  expect(await validateLocalBackend(server.backend, 4000)).toBe("v1.64.0+build.7");
});

test("a server that refuses the key, hangs or fails says so", async () => {
  const server = await openTestAgentServer();
  const keyless = { ...server.backend, id: "keyless", apiKey: "" };
  // The active backend's key must not go to another one.
  activate(server.backend, keyless);
  const refusal = await validateLocalBackend(keyless, 4000).catch((error: unknown) => error);
  expect(refusal).toMatchObject({ message: "Invalid API key" });
  expect(isDefinitiveLocalBackendError(refusal)).toBe(true);

  // The information comes without a key, so a stale one shows only where the page asks for it.
  activate(keyless);
  expect(await loadAgentServerInfo()).not.toBeNull();
  // The same call succeeded a moment ago; with the flag set, the loader also asks for the
  // settings, and their 401 comes through unwrapped.
  globalThis.__AGENT_TAVREL_AUTH_REQUIRED__ = true;
  const stale = await loadAgentServerInfo().catch((error: unknown) => error);
  expect(isAgentServerAuthError(stale)).toBe(true);

  activate(server.backend);
  // The delay of 300 ms outlasts the limit of 50 ms. The timeout is not a 401, so the validator
  // passes it on as it is.
  await server.setFaults({ method: "GET", path: "/server_info", delay_ms: 300 });
  const timeout = await validateLocalBackend(server.backend, 50).catch((error: unknown) => error);
  expect(getUserFacingConnectionErrorMessage(timeout)).toBe(
    "Disconnected (request timed out). Check that the backend URL is correct and reachable.",
  );
  // The flag is still on, but the information is requested first, so this failure ends the load
  // before the settings are asked for.
  await server.setFaults({ method: "GET", path: "/server_info", status: 500 });
  await expect(loadAgentServerInfo()).rejects.toMatchObject({
    name: "AgentServerUnavailableError",
    details: "HTTP 500",
  });
});

test("without an agent server the check tells a cloud from nothing at all", async () => {
  const cloud: Backend = {
    id: "c",
    name: "",
    host: "https://c.example",
    apiKey: "",
    kind: "cloud",
  };
  activate(cloud);
  expect(await loadAgentServerInfo()).toBeNull();
  activate();
  await expect(loadAgentServerInfo()).rejects.toMatchObject({
    noBackendConfigured: true,
    message: "No agent server backend is configured yet. Add a backend to get started.",
  });
});
