// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useCanManageOrgProfiles } from "#/hooks/cloud/use-can-manage-org-profiles.ts";
import { useFreeModelsStore } from "#/stores/free-models-store.ts";
import { useIsModelMissingFromCatalog } from "./use-is-model-missing-from-catalog.ts";
import { useProviderModels } from "./use-provider-models.ts";
import { useSyncFreeModelFlags } from "./use-sync-free-model-flags.ts";

const MODELS = "/api/v1/config/models/search";

test("free models are those of the active backend, and withdrawn ones are told", async () => {
  const { served } = await openTestCloud();
  // One hook fills the store and the other gives the function under test, so both share one render
  // and one query client.
  const { result } = renderTestHook(() => {
    useSyncFreeModelFlags();
    return useIsModelMissingFromCatalog();
  });
  await vi.waitFor(() => expect(result.current("velquin/gone")).toBe(true));
  await vi.waitFor(() => expect(useFreeModelsStore.getState().defaultModelReady).toBe(true));
  const { defaultModel, freeModels } = useFreeModelsStore.getState();
  expect(defaultModel).toMatch(/^velquin\/./);
  expect(freeModels.size).toBeGreaterThan(0);
  // The default model is in the catalogue. "openai/gone" belongs to another provider, about which
  // this catalogue says nothing, so it isn't reported as missing.
  expect([defaultModel, "openai/gone"].map(result.current)).toEqual([false, false]);

  // Ready means that the answer is known, even when it is that there is no default model.
  const showsNoFlags = () =>
    vi.waitFor(() =>
      expect(useFreeModelsStore.getState()).toMatchObject({
        defaultModel: null,
        freeModels: new Set(),
        defaultModelReady: true,
      }),
    );
  act(() => setActiveBackendSelection({ backendId: served.id, orgId: null }));
  await showsNoFlags();
  // The same model was missing a moment ago. Without flags from the active backend nothing can be
  // called withdrawn.
  expect(result.current("velquin/gone")).toBe(false);
  // With no backend the flags query is skipped, and the store must still become ready.
  act(() => setRegisteredBackends(() => []));
  await showsNoFlags();
});

const page = (name: string, next_page_id: string | null) => ({
  items: [{ provider: "openai", name, verified: true, free: false, default: false }],
  next_page_id,
});

// In the second case every page points to "2" again. This query gives no message for repeated ids,
// so only the depth limit of ten ends it, and no partial list is shown.
test.each([
  ["joined", [page("a", "2"), page("b", "3"), page("c", null)], ["a", "b", "c"]],
  ["given up when it never ends", Array.from({ length: 10 }, () => page("a", "2")), undefined],
])("a catalogue of several pages is %s", async (_case, pages, expected) => {
  const { planAnswer, getRequests } = await openTestCloud();
  for (const answer of pages) await planAnswer("GET", MODELS, 200, answer);
  // A retry would ask for more pages than planned and spoil the count below.
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const { result } = renderTestHook(() => useProviderModels("openai"), client);
  await vi.waitFor(() => expect(result.current.isLoading).toBe(false));
  expect(result.current.data?.map(({ name }) => name)).toEqual(expected);
  // Three requests in the first case and ten in the second: reading stops exactly at the limit.
  expect(await getRequests()).toHaveLength(pages.length);
});

// A list of permissions outweighs the role: an owner with an empty one may not. Without a list the
// role decides.
test.each([
  [{ role: "owner", permissions: ["edit_org_settings"] }, true],
  [{ role: "owner", permissions: [] }, false],
  [{ role: "admin" }, true],
  [{ role: "member" }, false],
])("whether %j may manage an organisation's profiles: %s", async (me, expected) => {
  const { planAnswer, getRequests } = await openTestCloud({ orgId: "org-1" });
  await planAnswer("GET", "/api/organizations/*/me", 200, { org_id: "org-1", ...me });
  const client = new QueryClient();
  const { result } = renderTestHook(useCanManageOrgProfiles, client);
  // Until the answer is there, nobody may manage the profiles.
  expect(result.current).toBe(false);
  await vi.waitFor(async () => {
    // The cases that expect false would pass before any answer, so this waits until a request was
    // made and none is running.
    expect(await getRequests()).not.toEqual([]);
    expect(client.isFetching()).toBe(0);
    expect(result.current).toBe(expected);
  });
});
