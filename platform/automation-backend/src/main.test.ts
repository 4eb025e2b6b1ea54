/*
 * Runs the service as a process of its own and judges it from outside, by its HTTP answers and its
 * exit code. One test takes the address from the first output, tries keys and origins against it
 * and then ends the process with a signal. The other covers starts that end before anything is
 * served.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { expect, test } from "vitest";
import about from "../package.json" with { type: "json" };

const runner = join(import.meta.dirname, "../../bin/uvx");

/** Starts the service with the command line of the stack's launcher. */
function start(env: NodeJS.ProcessEnv, logLevel = "info") {
  const packages = ["--python", ">=3.12", "--from", `velquin-automation==${about.version}`];
  // Port 0 lets the system choose a free one, so the address is known only from the output.
  const server = ["uvicorn", "velquin.automation.app:app", "--host", "127.0.0.1", "--port", "0"];
  return spawn(runner, [...packages, ...server, "--log-level", logLevel], {
    env: { ...process.env, ...env },
    stdio: ["ignore", "pipe", "pipe"],
  });
}

test("the service guards its routes with the key, and ends when it is asked to", async () => {
  const service = start({
    AUTOMATION_LOCAL_API_KEY: "key",
    AUTOMATION_CORS_ORIGINS: "http://page.example:8000",
  });
  const [line] = (await once(service.stdout, "data")) as [Buffer];
  const address = `${/http:\S+/.exec(line.toString())?.[0]}/api/automation`;
  const ask = async (path: string, headers: Record<string, string> = {}) => {
    const answer = await fetch(address + path, { headers });
    return [answer.status, await answer.json()];
  };
  const withKey = { "X-Session-API-Key": "key" };

  expect(await ask("/health")).toEqual([200, { status: "ok" }]);
  expect(await ask("/openapi.json")).toEqual([200, expect.objectContaining({ openapi: "3.1.0" })]);
  expect(await ask("/server_info", { "X-Session-API-Key": "other" })).toEqual([
    401,
    { detail: "Invalid API key" },
  ]);
  expect(await ask("/server_info", withKey)).toEqual([
    200,
    { package_version: about.version, sdk_version: "1.69.0" },
  ]);
  // The health route needs no key, yet a page from an origin that isn't listed is refused even
  // there.
  expect(await ask("/health", { Origin: "http://other.example" })).toEqual([
    403,
    { detail: expect.stringContaining("AUTOMATION_CORS_ORIGINS") },
  ]);
  expect(await ask("/health", { Origin: "http://page.example:8000" })).toEqual([
    200,
    { status: "ok" },
  ]);

  service.kill("SIGTERM");
  // An exit code of 0 and no signal: the process has handled SIGTERM and ended by itself. Had the
  // signal killed it, this would be null and "SIGTERM".
  expect(await once(service, "exit")).toEqual([0, null]);
});

// The first case waits 10 ms and ends with the code from its environment. In the second, "notice"
// is none of the levels that main.ts knows, so the start fails with 1.
test.each([
  [{ STAND_IN_EXIT_CODE: "3", STAND_IN_START_DELAY_MS: "10" }, "info", 3],
  [{}, "notice", 1],
])("with %j and log level %s it never serves and ends with %i", async (env, logLevel, code) => {
  expect(await once(start(env, logLevel), "exit")).toEqual([code, null]);
});
