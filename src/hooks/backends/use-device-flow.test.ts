// @vitest-environment jsdom
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useDeviceFlow } from "./use-device-flow.ts";

const AUTHORIZE = "/oauth/device/authorize";

/** A cloud that is asked more often than it usually wants, and a page that signs in there. */
async function openSignIn(changes: Record<string, unknown> = {}) {
  const cloud = await openTestCloud();
  const { host } = cloud.backend;
  // A real authorization comes first, because its codes are needed twice: the planned answer
  // repeats them for the hook, and `decide` uses the user code to settle that same sign-in.
  const device = await (await fetch(host + AUTHORIZE, { method: "POST" })).json();
  // `changes` is spread last and so wins over both the real answer and the short interval.
  await cloud.planAnswer("POST", AUTHORIZE, 200, { ...device, interval: 0.05, ...changes });
  const { result } = renderTestHook(useDeviceFlow);
  const popup = {
    isBlocked: false,
    show: vi.fn<(address: string) => void>(),
    close: vi.fn<() => void>(),
  };
  return {
    popup,
    getState: () => result.current.state,
    /** What it gives is the key. */
    start: () => {
      let key: Promise<string | null> | undefined;
      // The braces keep the promise from being returned to `act`, which therefore stays
      // synchronous. It applies the first state change, while the sign-in goes on and can be
      // awaited later.
      act(() => {
        key = result.current.start(host, popup);
      });
      return key;
    },
    cancel: () => act(() => result.current.cancel()),
    awaits: () =>
      vi.waitFor(() => expect(result.current.state.status).toBe("awaiting_authorization")),
    decide: (decision: "approve" | "deny" | "expire") =>
      cloud.decideSignIn(device.user_code, decision),
  };
}

const noKey: unknown = null;

test.each([
  ["approve", expect.any(String), { status: "idle" }],
  ["deny", noKey, { status: "error", error: "The sign-in was refused." }],
  ["expire", noKey, { status: "error", error: "The code has expired. Start the sign-in again." }],
] as const)("the user's answer ends the sign-in: %s", async (decision, key, state) => {
  const { popup, getState, start, awaits, decide } = await openSignIn();
  // Not awaited yet: it only resolves after the decision below, so waiting here would never end.
  const signIn = start();
  await awaits();
  expect(popup.show.mock.calls).toEqual([[expect.stringContaining("https://cloud.example/")]]);
  await decide(decision);
  expect(await signIn).toEqual(key);
  // The last state is set outside `act`, so the rendered result may lag behind the resolved
  // promise.
  await vi.waitFor(() => expect(getState()).toEqual(state));
  expect(popup.close).toHaveBeenCalled();
});

test("a sign-in that is cancelled or begun anew leaves nothing behind", async () => {
  const { popup, getState, start, cancel, awaits, decide } = await openSignIn();
  const early = start();
  // The cancel comes before the cloud has answered. The abort closes the popup at once, and when
  // the answer arrives, `start` returns null before it would show an address.
  cancel();
  expect(popup.close).toHaveBeenCalled();
  expect(await early).toBeNull();
  expect([getState(), popup.show.mock.calls]).toEqual([{ status: "idle" }, []]);

  const replaced = start();
  // A second start aborts the first, whose promise then gives null without touching the state of
  // the new run.
  const late = start();
  expect(await replaced).toBeNull();
  await awaits();
  cancel();
  // Approval after the abort must neither yield a key nor change the state.
  await decide("approve");
  expect(await late).toBeNull();
  expect(getState()).toEqual({ status: "idle" });
});

test("an address without encryption is neither opened nor offered", async () => {
  const { popup, getState, start, cancel, awaits } = await openSignIn({
    verification_uri_complete: "http://cloud.example/verify",
  });
  // The hook logs an error for such an address; this keeps that one expected message out of the
  // test output.
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  // Even without an address to show, the hook keeps polling until the cancel at the end, so this
  // promise is left alone.
  void start();
  await awaits();
  expect(getState()).toMatchObject({ verificationUrl: null });
  expect(popup.show).not.toHaveBeenCalled();
  cancel();
});
