// @vitest-environment jsdom
import { QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { createAgentServerQueryClient } from "#/query-client-config.ts";
import { useGitlabRelayIntentStore } from "#/stores/gitlab-relay-intent-store.ts";
import type { RepositoryChoice } from "#/types/repository-choice.ts";
import { useGitlabRelayChoice } from "./use-gitlab-relay-choice.ts";

afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };
const select = (branch: string): RepositoryChoice => ({
  repository: {
    id: "3",
    full_name: "mock-team/deploy",
    git_provider: "gitlab",
    git_provider_id: 7,
    is_public: false,
  },
  branch: { name: branch },
  provider: "gitlab",
});

test("a relay is used for what it was chosen for, as long as it is offered", async () => {
  const { setState } = await openTestCloud({ orgId: "org-1" });
  const queryClient = createAgentServerQueryClient();
  // Each call mounts the hook anew with its own React state, while the query client and the intent
  // store are shared. So it stands for leaving the page and coming back.
  const visit = () =>
    renderHook(({ branch }) => useGitlabRelayChoice(select(branch)), {
      initialProps: { branch: "main" },
      wrapper: ({ children }) => (
        <QueryClientProvider client={queryClient}>
          <ActiveBackendProvider telemetry={telemetry}>{children}</ActiveBackendProvider>
        </QueryClientProvider>
      ),
    });
  const { result, rerender } = visit();
  // Until the availability has been fetched, `check` would refuse any choice.
  await vi.waitFor(() => expect(result.current.isShown).toBe(true));
  const choose = () => act(() => result.current.setUse(true));
  choose();
  const { choice } = result.current;
  expect(choice).toMatchObject({ access: "read", blocked: false });
  expect(result.current.check()).toBe(true);

  // Another branch gives another scope key, and the hook drops the choice while it renders. Going
  // back to "main" therefore finds null and not the earlier choice.
  rerender({ branch: "next" });
  expect(result.current.choice).toBeNull();
  rerender({ branch: "main" });
  expect(result.current.choice).toBeNull();

  // The start was refused, and the user has gone back to edit it.
  act(() => {
    // The scope key is again that of "main", so the mounted hook adopts what is handed off, as a
    // blocked choice.
    if (choice) useGitlabRelayIntentStore.getState().handOff({ ...choice, rejected: true });
  });
  expect(result.current.choice).toMatchObject({ blocked: true });
  // The first hook's effect has already cleared the intent, so a second mount finds nothing to
  // adopt.
  expect(visit().result.current.choice).toBeNull();
  expect(result.current.check()).toBe(false);
  // A blocked choice stays blocked until it is made anew: off gives null, and on builds one with
  // `blocked: false`.
  act(() => result.current.setUse(false));
  choose();
  expect(result.current.check()).toBe(true);

  await setState({ relay: { available: false, git_provider_id: null } });
  await act(() => queryClient.invalidateQueries());
  // The check is repeated because the new availability may not have arrived yet. Once it has, the
  // check itself blocks the choice.
  await vi.waitFor(() => {
    let mayStart = true;
    act(() => {
      mayStart = result.current.check();
    });
    expect(mayStart).toBe(false);
  });
  // The relay is no longer offered, yet it stays shown because a choice is still there for the
  // user to take back.
  expect(result.current).toMatchObject({ isShown: true, choice: { blocked: true } });
});
