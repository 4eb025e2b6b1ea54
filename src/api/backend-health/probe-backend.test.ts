/*
 * Counts how often one verdict asks for the settings: once when it is decided, three times when
 * the version can't be told.
 */
import { expect, test } from "vitest";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { probeBackendWithQuickRetry } from "./probe-backend.ts";

test("a probe is only repeated while the server has not decided", async () => {
  const server = await openTestAgentServer();
  // Requests from before the call are left out, and a success becomes the text "true".
  const countProbes = async (backend: Backend) => {
    const before = (await server.getRequests()).length;
    const message = await probeBackendWithQuickRetry(backend).then(String, (error: Error) =>
      error.message.slice(0, 30),
    );
    const asked = (await server.getRequests()).slice(before);
    return [message, asked.filter(({ path }) => path === "/api/settings").length];
  };
  const { backend } = server;
  expect(await countProbes(backend)).toEqual(["true", 1]);
  // The key is blank once trimmed, so the probe fails before it sends anything.
  expect(await countProbes({ ...backend, kind: "cloud", apiKey: " " })).toEqual([
    "API key required",
    0,
  ]);
  await server.setInfo({ version: "1.63.9" });
  expect(await countProbes(backend)).toEqual(["Agent Tavrel requires agent-se", 1]);
  await server.setInfo({ version: "unknown" });
  // The first probe and two retries make three.
  expect(await countProbes(backend)).toEqual(["Could not determine this backe", 3]);
  // The version is still "unknown", yet the 401 decides, so one probe is enough.
  await server.setFaults({ method: "GET", path: "/api/settings", status: 401 });
  expect(await countProbes(backend)).toEqual(["Invalid API key", 1]);
});
