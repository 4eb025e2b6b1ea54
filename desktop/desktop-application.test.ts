/*
 * Runs the desktop application against a shell that records what is asked of it. The run helper
 * starts it with surroundings that a test can replace, and hands back the recorded calls, the
 * windows and the options given to the launcher. Tests then fire window events or call the
 * launcher's callbacks, and compare which calls follow and in what order. A real HTTP server
 * listens throughout, because the application waits for the web UI's address to answer before it
 * opens the main window.
 */
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { LauncherOptions } from "../scripts/dev-with-automation.ts";
import type { LauncherConfig } from "../scripts/stack/launcher-config.ts";
import { runDesktopApplication } from "./desktop-application.ts";
import { createRecordingShell } from "./shell/recording-shell.ts";

/** Answers where the ingress would. */
let ingress: Server;
/**
 * Compared as text with the address that the application loads and with a sender's origin, so the
 * host has to be spelled the same way.
 */
let address: string;
beforeAll(async () => {
  ingress = createServer((_request, response) => response.end());
  await new Promise<void>((resolve) => ingress.listen(0, resolve));
  address = `http://localhost:${(ingress.address() as AddressInfo).port}`;
});
afterAll(() => ingress.close());

type Surroundings = Parameters<typeof runDesktopApplication>[1];

/**
 * What a test passes is spread last and so replaces the defaults. A failed start does not reject
 * here, since the application catches it and shows it.
 */
async function run({
  agentServerReady = true,
  ...surroundings
}: Partial<Surroundings> & { agentServerReady?: boolean } = {}) {
  const recording = createRecordingShell();
  const ingressPort = Number(new URL(address).port);
  let launcherOptions: LauncherOptions = {};
  await runDesktopApplication(recording.shell, {
    uvxAvailable: () => true,
    stopStack: () => true,
    createDravBridge: () => ({
      registerIpc: (registry) => registry.handle("drav:getAuthState", () => "signed in"),
      dispose: async () => void recording.calls.push("dispose bridge"),
    }),
    loadLauncher: async () => ({
      async main(options = {}) {
        launcherOptions = options;
        return { config: { ingressPort } as LauncherConfig, agentServerReady };
      },
    }),
    ...surroundings,
  });
  // In the order of opening. Both are undefined if the start fails before the splash, and main
  // alone if it fails after.
  const [splash, main] = recording.windows;
  return { ...recording, launcherOptions, splash, main };
}

// The events are fired only once the start is over, which is why "show splash" follows the loading
// of the main window here. The splash goes before the main window shows.
test("the splash shows until the web UI has painted, on the port that the launcher reports", async () => {
  const { calls, splash, main } = await run();
  splash?.fire("painted");
  main?.fire("painted");
  expect(calls).toEqual([
    "ready",
    "dark",
    "open splash",
    "load splash file",
    "open main",
    `load main ${address}`,
    "show splash",
    "destroy splash",
    "show main",
    "maximize main",
  ]);
});

test("managed agents answer the main window's own page only", async () => {
  const { request, splash, main } = await run();
  const ask = (sender: object) => request(sender, "drav:getAuthState");
  expect(await ask({ window: main, origin: address })).toBe("signed in");
  // Each sender breaks one condition: a page within the page, another origin, another window, no
  // window.
  for (const sender of [
    { window: main, origin: address, isTopPage: false },
    { window: main, origin: "http://localhost:3000" },
    { window: splash, origin: address },
    { window: null, origin: address },
  ]) {
    await expect(ask(sender)).rejects.toThrow("Only the main window");
  }
});

test("a failure of the running stack brings the splash back in place of the main window", async () => {
  const { calls, windows, launcherOptions, splash, main } = await run();
  main?.fire("painted");
  // Emptied in place, because the shell goes on recording into this same array.
  calls.length = 0;
  launcherOptions.onServiceLog?.("ingress", "exited with code 1", "error");
  launcherOptions.onStackFailure?.(new Error("The ingress exited 4 times."));
  // Only the first failure counts, so the calls below show one new splash. It opens before the
  // main window goes, since the application quits with its last window.
  launcherOptions.onStackFailure?.(new Error("And something else."));
  expect(calls).toEqual(["open splash", "load splash file", "destroy main"]);

  const newSplash = windows.at(-1);
  // The new window receives nothing until it has loaded. The log then includes lines from before
  // it existed.
  newSplash?.fire("loaded");
  const summary =
    "The ingress exited 4 times. Ensure ports 8000, 18000, and 18001 are free, then try again.";
  expect(newSplash).not.toBe(splash);
  expect(newSplash?.height()).toBe(560);
  expect(newSplash?.received).toEqual([
    [
      "boot:logs",
      expect.arrayContaining([
        { name: "desktop", line: "Ready.", level: "info" },
        { name: "ingress", line: "exited with code 1", level: "error" },
        { name: "desktop", line: summary, level: "error" },
      ]),
    ],
    ["boot:fatal", summary],
  ]);
});

const refuseToLoad = (error: Error) => ({ loadLauncher: () => Promise.reject(error) });
/**
 * This code keeps the advice about ports off the summary: the pattern below ends after the
 * message, while that of the plain error goes on.
 */
const invalidDefaults = { code: "ERR_INVALID_SHARED_DEFAULTS" };
test.each([
  [{ agentServerReady: false }, /^The agent server did not finish .* then try again\.$/],
  [refuseToLoad(new Error("Port 8000 is in use.")), /^Port 8000 is in use\. Ensure ports 8000, /],
  [
    refuseToLoad(Object.assign(new Error("Stale defaults."), invalidDefaults)),
    /^Stale defaults\.$/,
  ],
])("a failed start stays on the splash (%#)", async (surroundings, summary) => {
  const { calls, splash, main } = await run(surroundings);
  splash?.fire("loaded");
  expect(splash?.received.at(-1)).toEqual(["boot:fatal", expect.stringMatching(summary)]);
  // The splash stays open with the failure to read, and the application does not quit by itself.
  expect(main).toBeUndefined();
  expect(calls).not.toContain("quit held");
});

test.each([
  [{ uvxAvailable: () => false }, "Missing prerequisite: uv: uv (uvx) is not installed."],
  [
    {
      createDravBridge: () => {
        throw new Error("No bridge.");
      },
    },
    "Velquin Agent Tavrel failed to start: No bridge.",
  ],
])(
  "what fails before the splash is told in a box, then the application quits",
  async (surroundings, text) => {
    const { calls, windows } = await run(surroundings);
    // Polled because the application does not wait for the box and the quit when its failure
    // handler starts them.
    await expect.poll(() => calls.at(-1)).toBe("quit held");
    expect(calls).toContainEqual(expect.stringContaining(`error box ${text}`));
    expect(windows).toEqual([]);
  },
);

test("closing the last window stops the services before the process ends", async () => {
  const { calls, shell, main, splash, launcherOptions } = await run();
  main?.fire("painted");
  calls.length = 0;
  // The splash has already closed, so this was the last window and its end asks for a quit. That
  // quit is held while the services stop.
  main?.destroy();
  expect(calls).toEqual(["destroy main", "dispose bridge", "quit held"]);
  // What fails while everything stops is no news.
  launcherOptions.onStackFailure?.(new Error("Stopped."));
  expect(splash?.isDestroyed()).toBe(true);
  // A second quit during the cleanup is let through, so the three calls from before are followed
  // by a plain "quit".
  shell.quit();
  expect(calls.slice(3)).toEqual(["quit"]);
});

test("without a stack there is nothing to wait for", async () => {
  const { calls, shell } = await run({ uvxAvailable: () => true, stopStack: () => false });
  // When stopStack reports that nothing runs, the held quit turns into an immediate exit.
  shell.quit();
  expect(calls).toContain("exit 0");
});
