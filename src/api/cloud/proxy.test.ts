// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { probeBackendWithQuickRetry } from "#/api/backend-health/probe-backend.ts";
import { setActiveBackendSelection } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "./open-test-cloud.ts";
import {
  getOrganizationSuspension,
  subscribeOrganizationSuspensions,
} from "./organization-suspension-store.ts";
import { callCloudProxy } from "./proxy.ts";
import { takeTurn } from "./take-turn.ts";

const SETTINGS = { method: "GET", path: "/api/v1/settings" };

test("requests say which organisation they are for, on the active cloud alone", async () => {
  const { backend, getRequests } = await openTestCloud({ orgId: "org-2" });
  // It has the same address, so the test's cloud receives its requests too, but its id is not the
  // active one and no organisation is selected on it.
  const other = { ...backend, id: "other" };
  const own = { headers: { "X-Org-Id": "org-1" } };
  await callCloudProxy(SETTINGS);
  // The backend's organisation wins over a header from the caller: "org-2" is sent, not "org-1".
  // For the other backend, which has none, the caller's header stays.
  await callCloudProxy({ ...SETTINGS, ...own, backend });
  // Null is not the same as absent: the default doesn't step in, and no header is sent although
  // "org-2" is selected.
  await callCloudProxy({ ...SETTINGS, orgId: null });
  await callCloudProxy({ ...SETTINGS, backend: other });
  await callCloudProxy({ ...SETTINGS, ...own, backend: other });
  await callCloudProxy({ ...SETTINGS, backend: other, orgId: "org-2" });
  const organizations = (await getRequests()).map(({ headers }) => headers["x-org-id"]);
  expect(organizations).toEqual(["org-2", "org-2", undefined, undefined, "org-1", "org-2"]);
});

test("a suspension is remembered for its organisation, and told once", async () => {
  const { setState, planAnswer } = await openTestCloud({ orgId: "org-2" });
  const listener = vi.fn<() => void>();
  const unsubscribe = subscribeOrganizationSuspensions(listener);
  const refuse = (detail: unknown) => planAnswer("GET", SETTINGS.path, 403, { detail });
  const ask = async (request = {}) => {
    await expect(callCloudProxy({ ...SETTINGS, ...request })).rejects.toMatchObject({
      status: 403,
    });
    return getOrganizationSuspension("cloud", "org-2");
  };
  // The detail has to match to the letter, so the small "o" keeps this refusal from being
  // recorded.
  await refuse("organization is suspended");
  expect(await ask()).toBeNull();
  await refuse("Organization is suspended");
  // The detail matches now, but the request was for no organisation, so there is none to record
  // the suspension for.
  expect(await ask({ orgId: null })).toBeNull();

  // From here the cloud's own state makes it refuse, for as long as the state stays. The second
  // refusal finds the suspension already recorded and leaves the store alone, so the listener
  // hears of it once.
  await setState({
    organizations: [{ id: "org-2", name: "Team", is_personal: false, is_suspended: true }],
  });
  expect(await ask()).toBe("organization");
  expect(await ask()).toBe("organization");
  expect(listener).toHaveBeenCalledTimes(1);
  // Another kind of suspension for the same organisation replaces the recorded one, and that is a
  // change to tell.
  await refuse("User membership is suspended");
  expect(await ask()).toBe("membership");
  expect(listener).toHaveBeenCalledTimes(2);
  unsubscribe();
});

test("says what keeps a cloud from being used", async () => {
  const { backend, close } = await openTestCloud();
  await expect(probeBackendWithQuickRetry(backend)).resolves.toBe(true);
  await expect(probeBackendWithQuickRetry({ ...backend, apiKey: "revoked" })).rejects.toThrow(
    "Logged out",
  );
  // Without a key and without a session, a cookie sign-in must be reported like a revoked key.
  const signedOut = { ...backend, apiKey: "", authMode: "cookie" } as const;
  await expect(probeBackendWithQuickRetry(signedOut)).rejects.toThrow("Logged out");
  // A cloud that is gone sends no refusal to go by, so the message has to leave open whether the
  // key or the network is the cause.
  await close();
  await expect(probeBackendWithQuickRetry(backend)).rejects.toThrow(
    "Cloud API key or network issue",
  );
});

test("a cloud call needs a cloud", async () => {
  const { served } = await openTestCloud();
  // The call names no backend and falls back to the active one, which is now the local server. Its
  // kind is refused before a request is made.
  setActiveBackendSelection({ backendId: served.id, orgId: null });
  await expect(callCloudProxy(SETTINGS)).rejects.toThrow("Cloud calls require a cloud backend.");
});

test("clouds that don't answer leave connections to this machine, and to one another", async () => {
  const begun: string[] = [];
  // A task stays open until its function here is called, with an error to reject it or without one
  // to resolve it.
  const ends = new Map<string, (error?: Error) => void>();
  const ask = (cloud: string | null, name: string) =>
    takeTurn(cloud, () => {
      begun.push(name);
      return new Promise<void>((resolve, reject) => {
        ends.set(name, (error) => (error ? reject(error) : resolve()));
      });
    });
  const silent = Promise.allSettled([ask("a", "a1"), ask("a", "a2")]);
  const others = ["1", "2", "3", "4", "5"].map((name) => ask(null, name));
  others.push(ask("b", "b"));
  // "a2" waits behind "a1", as both ask the same cloud. Four of the calls without a cloud have
  // begun, while "5" and "b" still wait.
  await vi.waitFor(() => expect(begun).toEqual(["a1", "1", "2", "3", "4"]));

  // The failure of "a1" also rejects "a2", which never begins. Otherwise the questions to a silent
  // cloud would wait out their time limits one after another.
  ends.get("a1")?.(new Error("Request timeout after 10000 ms"));
  expect((await silent).map(({ status }) => status)).toEqual(["rejected", "rejected"]);
  ends.get("4")?.();
  // "b" begins before "5" although it was asked later: one silent cloud must not keep another from
  // its turn.
  await vi.waitFor(() => expect(begun.slice(5)).toEqual(["b", "5"]));
  // A settled promise ignores further calls, so the ends already used can be called again along
  // with those still open.
  for (const end of ends.values()) end();
  await Promise.all(others);
});
