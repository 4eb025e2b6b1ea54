// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { useGitlabRelayAvailability } from "./use-gitlab-relay-availability.ts";

// Unmounts the hook, so that the observer of one row doesn't live on into the next.
afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

// The second row succeeds by its status but has a text where a boolean belongs. Its id 7 mustn't
// come through either.
test.each([
  [200, { available: true, git_provider_id: 7 }, { isAvailable: true, gitProviderId: 7 }],
  [200, { available: "yes", git_provider_id: 7 }, { isAvailable: false, gitProviderId: null }],
  // Else a user who has chosen the relay could never send.
  [503, {}, { isAvailable: false, gitProviderId: null }],
])("the answer %i %j settles whether there is a relay", async (status, body, availability) => {
  const { planAnswer } = await openTestCloud();
  // The hook asks as soon as it is mounted, so the answer has to be planned before.
  await planAnswer("GET", "/api/v1/gitlab-relay/availability", status, body);
  const { result } = renderHook(() => useGitlabRelayAvailability(true), {
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>
        <ActiveBackendProvider telemetry={telemetry}>{children}</ActiveBackendProvider>
      </QueryClientProvider>
    ),
  });
  // While the question is open no relay is offered, but the caller can tell that from a settled
  // no.
  expect(result.current).toMatchObject({ isAvailable: false, isPending: true });
  // With React Query's default retries the 503 would still be pending when `waitFor` gives up
  // after its default second.
  await vi.waitFor(() => expect(result.current.isPending).toBe(false));
  expect(result.current).toMatchObject(availability);
});
