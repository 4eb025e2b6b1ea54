// @vitest-environment jsdom
import { setImmediate as nextEvent, setTimeout as pause } from "node:timers/promises";
import { HttpError } from "@velquin/agent-server-client";
import { useMutation } from "@tanstack/react-query";
import { expect, test } from "vitest";
import {
  getBackendHealthEntry,
  recordBackendFailure,
} from "#/api/backend-registry/health-store.ts";
import { setActiveBackendSelection } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { createAgentServerQueryClient, getQueryRetryDelay } from "./query-client-config.ts";

/**
 * Gives a client whose notices land in an array. The default of a minute outlasts a test, and the
 * set of messages held back belongs to the module, not to the client: so each test needs messages
 * of its own.
 */
function openClient({ repeatAfterMs = 60_000 } = {}) {
  const shown: string[] = [];
  const showError = (message: string) => void shown.push(message);
  const client = createAgentServerQueryClient({ showError, repeatAfterMs });
  /** Reads the query anew. Answers what the user was shown meanwhile. */
  const read = async (key: string[], answer: () => unknown, meta = {}) => {
    // Emptied for each read, which is why the answer below is a copy.
    shown.length = 0;
    const query = { queryKey: key, queryFn: answer, meta, retry: false };
    // The failure itself is swallowed, since the tests look at the notices it causes.
    await client.fetchQuery(query).catch(() => {});
    return [...shown];
  };
  return { client, read };
}

const failWith = (status: number, detail?: string) => () =>
  Promise.reject(new HttpError(status, detail ? { detail } : null));

test("a query repeats a failure only after it has succeeded", async () => {
  const { read } = openClient({ repeatAfterMs: 0 });
  const fail = failWith(400, "Too long");
  expect(await read(["a"], fail)).toEqual(["Too long"]);
  // Lets the 0 ms timer run out, so that only the query's own memory of its last message can hold
  // the next one back.
  await pause(5);
  expect(await read(["a"], fail)).toEqual([]);
  await read(["a"], () => "data");
  expect(await read(["a"], fail)).toEqual(["Too long"]);
  // Another message from the same query is news even without a success in between.
  expect(await read(["a"], failWith(400))).toEqual(["ERROR$GENERIC"]);
});

test("queries that fail together are one piece of news", async () => {
  const { read } = openClient();
  const fail = failWith(500, "The disk is full");
  expect(await read(["a"], fail)).toEqual(["The disk is full"]);
  expect(await read(["b"], fail)).toEqual([]);
});

test("a screen that has its data is not disturbed by a passing failure", async () => {
  const { read } = openClient();
  const fail = failWith(503, "Starting");
  await read(["a"], () => "data");
  expect(await read(["a"], fail)).toEqual([]);
  // A silenced failure isn't remembered as shown, so the same message still appears in the next
  // read.
  expect(await read(["b"], fail, { disableToast: true })).toEqual([]);
  expect(await read(["b"], fail)).toEqual(["Starting"]);
});

test("a success shows that the backend is well", async () => {
  recordBackendFailure("laptop", new Error("gone"));
  await openClient().read(["a"], () => "data", { backendId: "laptop" });
  expect(getBackendHealthEntry("laptop")).toBeNull();
});

test("whoever is logged out of the active cloud is told by the sign-in, not by a notice", async () => {
  const { backend, served } = await openTestCloud();
  const { client, read } = openClient();
  const ask = () =>
    callCloudProxy({
      method: "GET",
      path: "/api/v1/settings",
      backend: { ...backend, apiKey: "old" },
    });
  const isSignInStale = () => client.getQueryState(["user", "authenticated"])?.isInvalidated;

  // The query has to exist before it can be marked as stale. No component observes it, so
  // invalidating doesn't fetch it again and the mark stays readable.
  await read(["user", "authenticated"], () => true);
  expect(isSignInStale()).toBe(false);
  expect(await read(["a"], ask)).toEqual([]);
  expect(isSignInStale()).toBe(true);

  // With another backend active, the same refusal no longer concerns the active cloud and is shown
  // like any other failure.
  setActiveBackendSelection({ backendId: served.id, orgId: null });
  expect(await read(["b"], ask)).toHaveLength(1);
});

test("retries wait longer each time, and longest for a server that has too much to do", () => {
  // The delay is random between half and all of the full value, so 50 samples are checked against
  // the bounds.
  const delays = (attempt: number, status: number) =>
    Array.from({ length: 50 }, () => getQueryRetryDelay(attempt, new HttpError(status, null)));
  const isWithin = (values: number[], from: number, to: number) =>
    values.every((value) => value >= from && value <= to);
  expect(isWithin(delays(0, 500), 500, 1000)).toBe(true);
  expect(isWithin(delays(0, 429), 1000, 2000)).toBe(true);
  // 1000 * 2 ** 6 would be 64,000 ms; the cap makes it 30,000, and half of that is the lower
  // bound.
  expect(isWithin(delays(6, 500), 15_000, 30_000)).toBe(true);
});

test("what has begun is seen before the next press of a double click", async () => {
  const client = createAgentServerQueryClient();
  // Never settles, so the mutation can't leave its pending state before the check.
  const save = () => new Promise(() => {});
  const { result } = renderTestHook(() => useMutation({ mutationFn: save }), client);
  result.current.mutate();
  await nextEvent();
  expect(result.current.isPending).toBe(true);
});
