// @vitest-environment jsdom
import { toast, useToasterStore } from "react-hot-toast";
import { expect, onTestFinished, test, vi } from "vitest";
import { installTestDravBridge } from "#/api/drav/install-test-drav-bridge.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useLaunchDravSession } from "./use-launch-drav-session.ts";

test("a launch that fails tells its screen, or the page once that screen is closed", async () => {
  installTestDravBridge({ createSession: () => Promise.reject(new Error("Quota exceeded")) });
  onTestFinished(() => toast.remove());
  const toasts = renderTestHook(() => useToasterStore().toasts).result;
  const screen = renderTestHook(() => useLaunchDravSession());
  const launch = () => screen.result.current.launch({ id: "agent", agent: "velquin" });

  // While the screen is mounted, the rejection is all it gets; a toast would tell the same failure
  // twice.
  await expect(launch()).rejects.toThrow("Quota exceeded");
  expect(toasts.current).toEqual([]);
  const launching = launch();
  // The launch is under way but hasn't failed yet. Whether the screen is open is looked up at the
  // failure, not at the start, so this one ends in a toast as well as a rejection.
  screen.unmount();
  await expect(launching).rejects.toThrow("Quota exceeded");
  await vi.waitFor(() =>
    expect(toasts.current.map(({ message }) => message)).toEqual(["Quota exceeded"]),
  );
});

test("opening an agent pays for no second session while another tab's is starting", async () => {
  // Still starting, so it can't be connected to, but its name can be asked for again.
  const begun = { session_id: "a", name: "begun", status: "SESSION_STATUS_PROVISIONING" };
  const asked: string[] = [];
  installTestDravBridge({
    listConfigSessions: async () => ({ sessions: [begun], nextPageToken: null }),
    createSession(_, name) {
      asked.push(name);
      return Promise.reject(new Error("Enough"));
    },
  });
  const { result } = renderTestHook(() => useLaunchDravSession());
  // The empty list stands for a screen that hasn't heard of the other tab's session, which makes
  // `openAgent` fetch the sessions itself.
  const group = { config: { id: "agent", agent: "velquin" }, sessions: [] };
  await expect(result.current.openAgent(group)).rejects.toThrow("Enough");
  // A new name here would mean a second session.
  expect(asked).toEqual(["begun"]);
});
