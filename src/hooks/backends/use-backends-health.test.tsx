// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { recordBackendFailure } from "#/api/backend-registry/health-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { useBackendsHealth } from "./use-backends-health.ts";

afterEach(cleanup);

test("a disabled backend is only asked by a screen that wants to know, and recovers", async () => {
  const { backend, getRequests } = await openTestAgentServer();
  // A cloud without a key gets its status straight from the hook, which neither probes it nor
  // looks it up in the health store.
  const keyless: Backend = { ...backend, id: "keyless", kind: "cloud", apiKey: "" };
  // The failures go directly into the store, without a request. After five of them the backend
  // counts as disabled, as `failed` expects.
  for (let count = 0; count < 5; count++) recordBackendFailure(backend.id, new Error("down"));

  // Both renderings share this client, and with it the cached queries.
  const queryClient = new QueryClient();
  const open = (options?: { probeDisabledOnce: boolean }) =>
    renderHook(() => useBackendsHealth([backend, keyless], options), {
      wrapper: ({ children }) => (
        <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
      ),
    }).result;
  const failed = { isConnected: false, consecutiveFailures: 5, lastError: "down", disabled: true };
  const well = { isConnected: true, consecutiveFailures: 0, lastError: null, disabled: false };
  const withoutKey = { ...well, isConnected: false, lastError: "API key required" };

  expect(open().current).toEqual({ test: failed, keyless: withoutKey });
  // One backend is disabled and the other has no key, so no query may be running, and the server
  // must not have seen a request.
  expect(queryClient.isFetching()).toBe(0);
  expect(await getRequests()).toEqual([]);

  // The option enables the disabled backend's query and makes it fetch on mount. Its success is
  // recorded in the store, which resets the count and the error.
  const screen = open({ probeDisabledOnce: true });
  await vi.waitFor(
    () => expect(screen.current).toEqual({ test: well, keyless: withoutKey }),
    10_000,
  );
});
