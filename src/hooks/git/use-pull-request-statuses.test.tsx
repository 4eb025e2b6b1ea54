// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { usePullRequestStatuses } from "./use-pull-request-statuses.ts";

afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

test("a status that several places show is read once, and one that can't be read is missing", async () => {
  const { backend, setFaults, getRequests } = await openTestAgentServer();
  const read = { method: "GET", path: "/api/git/repositories/acme/app/pull-requests" };
  const status = { state: "merged", draft: false, checks: "success" };
  await setFaults(
    { ...read, path: `${read.path}/1`, status: 200, body: status },
    { ...read, path: `${read.path}/2`, status: 404 },
  );
  setRegisteredBackends(() => [backend]);
  const known = { owner: "acme", repo: "app", number: 1 };
  // Made outside the wrapper, so that a new render keeps the cache. Both hooks use it, which is
  // what lets them share an answer.
  const queryClient = new QueryClient();
  // Four references to two pull requests: number 1 comes twice in the first list and once more in
  // the second. The arrays are new at each render, so the hook also has to bear lists that change
  // in identity alone.
  const { result } = renderHook(
    () => [
      usePullRequestStatuses([known, known]),
      usePullRequestStatuses([known, { ...known, number: 2 }]),
    ],
    {
      wrapper: ({ children }) => (
        <QueryClientProvider client={queryClient}>
          <ActiveBackendProvider telemetry={telemetry}>{children}</ActiveBackendProvider>
        </QueryClientProvider>
      ),
    },
  );
  const statuses = new Map([["acme/app#1", status]]);
  // Both maps hold number 1 alone, since number 2 was answered with 404.
  await vi.waitFor(() => expect(result.current).toEqual([statuses, statuses]));
  // A status on its way is missing just like one that failed, so the maps can match while number 2
  // is still being asked for. Counting then would be too early.
  await vi.waitFor(() => expect(queryClient.isFetching()).toBe(0));
  const asked = (await getRequests()).filter(({ path }) => path.startsWith(read.path));
  // One request for each number: neither the repeated reference nor the second hook adds one, and
  // the 404 isn't retried.
  expect(asked).toHaveLength(2);
});
