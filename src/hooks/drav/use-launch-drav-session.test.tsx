// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { DravBridge } from "#/api/drav/get-drav-bridge.ts";
import { installTestDravBridge } from "#/api/drav/install-test-drav-bridge.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useLaunchDravSession } from "./use-launch-drav-session.ts";

/** A page whose sessions can be created, as long as `createSession` doesn't fail, but not reached. */
function openLauncher(createSession: (name: string) => void) {
  const bridge: Partial<DravBridge> = {
    async createSession(config_id, name) {
      createSession(name);
      return { session_id: `id of ${name}`, name, config_id };
    },
    openTunnel: () => Promise.reject(new Error("Quota exceeded")),
  };
  installTestDravBridge(bridge);
  const { result } = renderTestHook(useLaunchDravSession);
  const failureOf = (action: Promise<unknown>) =>
    action.then(
      () => null,
      (error: Error) => error,
    );
  return { launcher: result.current, failureOf };
}

test("asks for the same session again until it is known to exist", async () => {
  const names: string[] = [];
  let isAnswerLost = true;
  const { launcher, failureOf } = openLauncher((name) => {
    names.push(name);
    if (isAnswerLost) throw new Error("");
  });
  const config = { id: "config", name: "demo", agent: "velquin" };

  const lost = await failureOf(launcher.launch(config));
  expect(launcher.describeError(lost)).toBe("BACKEND$DIGITALOCEAN_SESSION_CREATE_FAILED");
  isAnswerLost = false;
  const unreachable = await failureOf(launcher.launch(config));
  expect(unreachable).toMatchObject({ sessionId: `id of ${names[0]}` });
  expect(launcher.describeError(unreachable)).toBe("Quota exceeded");
  await failureOf(launcher.launch(config));
  expect(names[1]).toBe(names[0]);
  expect(names[2]).not.toBe(names[0]);
});

test("goes on with an agent's latest session that can be worked with", async () => {
  const created: string[] = [];
  const { launcher, failureOf } = openLauncher((name) => created.push(name));
  const config = { id: "other", agent: "velquin" };
  const session = (session_id: string, status: string) => ({
    session_id,
    status: `SESSION_STATUS_${status}`,
  });
  const failed = session("failed", "FAILED");
  const sessions = [failed, session("paused", "PAUSED"), session("ready", "READY")];
  await failureOf(launcher.openAgent({ config, sessions }));
  expect(created).toEqual([]);
  await failureOf(launcher.openAgent({ config, sessions: [failed] }));
  expect(created).toHaveLength(1);
});
