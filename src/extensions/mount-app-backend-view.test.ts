// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { AppBackendSession } from "#/api/tavrel-extensions/app-backend-view-client.ts";
import { mountAppBackendView } from "./mount-app-backend-view.ts";

const SESSION: AppBackendSession = {
  url: "http://views.example:9000/a/",
  expiresAt: "",
  iframeSandbox: " allow-scripts  allow-forms ",
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function mount(createSession: () => Promise<AppBackendSession>) {
  const container = document.createElement("div");
  const calls: string[] = [];
  let restart = () => {};
  const endWatch = vi.fn<() => void>();
  const remove = mountAppBackendView(
    container,
    {
      title: "Guests",
      loading: "Loading",
      unavailable: "None",
      retry: "Retry",
      openInNewTab: "Tab",
    },
    {
      createSession() {
        calls.push("create");
        return createSession();
      },
      async revokeSession() {
        calls.push("revoke");
      },
      watchRestarts(onRestart) {
        restart = onRestart;
        return endWatch;
      },
    },
  );
  return {
    container,
    calls,
    remove,
    restart: () => restart(),
    endWatch,
    settle: () => vi.advanceTimersByTimeAsync(0),
  };
}

test("a view that doesn't load in time can be tried again, with a session of its own", async () => {
  const { container, calls, remove, restart, endWatch, settle } = mount(async () => SESSION);
  await settle();
  const frame = container.querySelector("iframe");
  expect(frame?.getAttribute("sandbox")).toBe("allow-scripts allow-forms");
  await vi.advanceTimersByTimeAsync(15_000);
  expect(container.textContent).toBe("NoneRetryTab");
  container.querySelector("button")?.click();
  await settle();
  expect(calls).toEqual(["create", "revoke", "create"]);
  container.querySelector("iframe")?.dispatchEvent(new Event("load"));
  await vi.advanceTimersByTimeAsync(15_000);
  expect(container.textContent).toBe("");
  restart();
  await settle();
  expect(calls.splice(0, 2)).toEqual(["create", "revoke"]);
  expect(container.querySelector("iframe")).not.toBeNull();
  remove();
  remove();
  expect(endWatch).toHaveBeenCalledOnce();
  await settle();
  expect(calls).toEqual(["create", "revoke", "create", "revoke"]);
  expect(container.childElementCount).toBe(0);
});

test("a session that comes after the view has gone is given back", async () => {
  let answer = (_session: AppBackendSession) => {};
  const { container, calls, remove, settle } = mount(
    () => new Promise((resolve) => (answer = resolve)),
  );
  remove();
  answer(SESSION);
  await settle();
  expect(calls).toEqual(["create", "revoke"]);
  expect(container.childElementCount).toBe(0);
});

test.each([
  { url: `${location.origin}/app/` },
  { url: "http://anna:secret@views.example/" },
  { url: "javascript:alert(1)" },
  { iframeSandbox: "allow-scripts allow-top-navigation" },
  { iframeSandbox: " " },
])("nothing is shown of a session with %j", async (change) => {
  const { container, calls, settle } = mount(async () => ({ ...SESSION, ...change }));
  await settle();
  expect(container.textContent).toBe("NoneRetry");
  expect(calls).toEqual(["create", "revoke"]);
});
