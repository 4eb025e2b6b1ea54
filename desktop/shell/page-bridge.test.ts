/*
 * Runs the text of page-bridge.cjs in a fresh VM context with a made-up window, location and port,
 * and looks at the objects it offers. That context has no `require`, so the script skips its
 * Electron part and the tests make the call to offerPageObjects themselves.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { runInNewContext } from "node:vm";
import { expect, test } from "vitest";
import { createDravTunnelBridge } from "../../scripts/drav/drav-tunnel-bridge.ts";

type Run = (...args: unknown[]) => unknown;
type Port = { request: Run; onPush: (channel: string, run: Run) => void };

const source = readFileSync(join(import.meta.dirname, "page-bridge.cjs"), "utf8");

/** What a page on "http://localhost:8000" finds. */
function openPage(options: { origin: string; isFrame?: boolean }, port: Partial<Port> = {}) {
  const objects: Record<string, Record<string, Run>> = {};
  const page = { location: { origin: "http://localhost:8000" } };
  const window = { top: {} };
  // A top page is its own `top`; a frame keeps the other object set above, which is how the script
  // tells them apart.
  if (!options.isFrame) window.top = window;
  const offer = (name: string, object: Record<string, Run>) => (objects[name] = object);
  // The call is joined to the source so that it runs in the same script, with the test's port laid
  // over the defaults.
  runInNewContext(`${source}\nofferPageObjects(options, port, offer)`, {
    ...page,
    window,
    options: { page: "main", ...options },
    port: { platform: "linux", isFullScreenAtStart: true, request() {}, onPush() {}, ...port },
    offer,
  });
  return objects;
}

test("the page's operations are the ones that are answered", () => {
  const asked: unknown[][] = [];
  const { dravBridge = {} } = openPage(
    { origin: "http://localhost:8000" },
    { request: (...request) => asked.push(request) },
  );
  for (const operation of Object.values(dravBridge)) operation("id", { pageSize: 3 });
  const answered: string[] = [];
  createDravTunnelBridge({
    userDataPath: null,
  }).registerIpc({ handle: (channel) => answered.push(channel) });
  // Compares both lists whole, so a missing name, an extra one, a different order or changed
  // arguments all fail here.
  expect(asked).toEqual(answered.map((channel) => [channel, "id", { pageSize: 3 }]));
});

test("the full-screen state is there from the start and tells its changes", () => {
  // Holds the listener that the script registers, so the test can play the shell and push states.
  let push: Run = () => {};
  const { desktopShell } = openPage(
    { origin: "http://localhost:8000" },
    { onPush: (_channel, run) => (push = run) },
  );
  expect(desktopShell?.isFullScreen?.()).toBe(true);
  const told: unknown[] = [];
  const end = desktopShell?.onFullScreenChange?.((now: unknown) =>
    told.push(["first", now]),
  ) as Run;
  desktopShell?.onFullScreenChange?.((now: unknown) => told.push(["second", now]));
  push(false);
  // Ends the first subscription only, so the last push reaches just the second.
  end();
  push(true);
  expect(told).toEqual([
    ["first", false],
    ["second", false],
    ["second", true],
  ]);
});

test("frames and foreign pages get nothing", () => {
  // Here the origin is right and only the frame is wrong; the next line has it the other way
  // round.
  expect(openPage({ origin: "http://localhost:8000", isFrame: true })).toEqual({});
  expect(openPage({ origin: "http://localhost:9000" })).toEqual({});
});
