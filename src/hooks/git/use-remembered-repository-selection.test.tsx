// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { useHomeStore } from "#/stores/home-store.ts";
import { useRememberedRepositorySelection } from "./use-remembered-repository-selection.ts";

afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };
/**
 * Fits the remembered choice by id and provider, so the account is on offer unless a row changes
 * that.
 */
const CONNECTION = {
  id: 1,
  title: "GitHub",
  provider_type: "github",
  connected: true,
  needs_reconnect: false,
};
const REPOSITORY = { id: "7", full_name: "acme/app", git_provider: "github", git_provider_id: 1 };
const CHOICE = { repository: REPOSITORY, branch: { name: "fix" }, provider: "github" };
const BRANCHES = "/api/v1/git/branches/search";
const PROVIDERS = "/oauth/git-providers";

// Each row names the path that gets the planned answer and whether the choice outlives it. Only a
// clear no removes it; a 503 or a further page leaves the matter open. `fix-2` contains the
// searched text but isn't the branch, so a partial match mustn't count.
test.each([
  ["the branch is there", BRANCHES, 200, { items: [{ name: "fix" }] }, true],
  ["the branch may be on a later page", BRANCHES, 200, { items: [], next_page_id: "2" }, true],
  ["the branch is gone", BRANCHES, 200, { items: [{ name: "fix-2" }] }, false],
  ["the repository is gone", BRANCHES, 404, {}, false],
  ["the branches can't be read", BRANCHES, 503, {}, true],
  ["the account is disconnected", PROVIDERS, 200, [{ ...CONNECTION, connected: false }], false],
  ["the accounts can't be read", PROVIDERS, 503, {}, true],
])("when %s", async (_case, path, status, body, stays) => {
  const { setState, planAnswer, getRequests } = await openTestCloud();
  await setState({ git_providers: [CONNECTION] });
  await planAnswer("GET", path, status, body);
  // Taken once the test cloud is open, so that it is the key under which the hook looks.
  const scope = getBackendScopeKey();
  useHomeStore.setState({ repositorySelections: { [scope]: CHOICE } });
  const queryClient = new QueryClient();
  const { result } = renderHook(() => useRememberedRepositorySelection(true), {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>
        <ActiveBackendProvider telemetry={telemetry}>{children}</ActiveBackendProvider>
      </QueryClientProvider>
    ),
  });
  // The choice is there at the first render, before anything has been answered.
  expect(result.current.selection).toEqual(CHOICE);

  // In the rows where the choice stays, the selection never changes, so the checks below would
  // pass before the hook had asked at all. Hence the wait until the path has been requested and no
  // query is running. It may take ten seconds instead of the default one.
  await vi.waitFor(async () => {
    const asked = (await getRequests()).map((request) => request.path);
    expect(asked).toContain(path);
    expect(queryClient.isFetching()).toBe(0);
  }, 10_000);
  await vi.waitFor(() => expect(result.current.selection).toEqual(stays ? CHOICE : null));
  // Hiding a choice that is gone isn't enough: its key has to leave the store as well, or it would
  // be found again at the next mount.
  expect(scope in useHomeStore.getState().repositorySelections).toBe(stays);
});
