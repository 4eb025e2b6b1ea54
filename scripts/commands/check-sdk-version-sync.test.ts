import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { stripVTControlCharacters } from "node:util";
import { expect, onTestFinished, test } from "vitest";
import { SHARED_DEFAULTS } from "../stack/defaults.ts";
import { findClientPinMismatch, normalizeVersion } from "./check-sdk-version-sync.ts";
import { prepareCheckout } from "./checkout-for-test.ts";

const { agentServer, automation } = SHARED_DEFAULTS.versions;

/** A package index that answers the requests one after the other, the last answer for good. */
async function startIndex(answers: [status: number, requiresDist?: string[]][]) {
  const requests: (string | undefined)[] = [];
  const server = createServer(({ url }, response) => {
    const [status, requiresDist] = answers[Math.min(requests.length, answers.length - 1)] ?? [500];
    requests.push(url);
    response.writeHead(status).end(JSON.stringify({ info: { requires_dist: requiresDist } }));
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  return { requests, environment: { PYTHON_INDEX_URL: `http://127.0.0.1:${port}/` } };
}

test("the published automation release is compared with the pinned SDK", async () => {
  const { run } = await prepareCheckout();
  const check = async (answers: Parameters<typeof startIndex>[0], env: NodeJS.ProcessEnv = {}) => {
    const { requests, environment } = await startIndex(answers);
    const { status, output } = await run("check-sdk-version-sync", [], { ...environment, ...env });
    return { status, requests, output: stripVTControlCharacters(output) };
  };
  const sound = [`Velquin-SDK>=${agentServer},<99`, `velquin-tools (==${agentServer})`, "other==1"];

  const path = `/pypi/velquin-automation/${automation}/json`;
  expect(await check([[503], [200, sound]])).toEqual({
    status: 0,
    requests: [path, path],
    output: expect.stringMatching(/Retry 1\/2 after 1000ms[^]*All SDK versions are in sync!/),
  });
  expect(await check([[200, [...sound, "velquin-workspace==0.0.1"]]])).toMatchObject({
    status: 1,
    output: expect.stringContaining(`velquin-workspace: 0.0.1 (expected ${agentServer})`),
  });
  expect(await check([[200]])).toMatchObject({
    status: 1,
    output: expect.stringContaining("Warning: No SDK packages found"),
  });
  expect(await check([[404]])).toMatchObject({
    status: 1,
    requests: [path],
    output: expect.stringContaining("not found on PyPI (404)"),
  });
  expect(await check([[200, sound]], { EXPECTED_SDK_VERSION: "0.0.1" })).toMatchObject({
    status: 1,
    requests: [],
    output: expect.stringContaining(`✗ ${agentServer} (expected 0.0.1)`),
  });
  expect(await check([[200, sound]], { PYTHON_INDEX_URL: "" })).toMatchObject({
    status: 1,
    output: expect.stringContaining("PYTHON_INDEX_URL is not set"),
  });
  const withPassword = { PYTHON_INDEX_URL: "https://user:secret@localhost" };
  expect((await check([[200, sound]], withPassword)).output).not.toContain("secret");
});

test("versions are compared by their first three numbers, and a range is no pin", () => {
  expect(
    ["1.22", "1.22.0-rc1", "1.22.0+build", "1.22.0rc1", "1.22.0.4"].map((version) =>
      normalizeVersion(version),
    ),
  ).toEqual(Array.from({ length: 5 }, () => "1.22.0"));
  expect(findClientPinMismatch("1.22", "1.22.0")).toBeNull();
  expect(findClientPinMismatch("^1.22.0", "1.22.0")?.actual).toBe("^1.22.0");
  expect(findClientPinMismatch(null, "1.22.0")?.actual).toBeNull();
});
