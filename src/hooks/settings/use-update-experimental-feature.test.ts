// @vitest-environment jsdom
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useExperimentalFeatures } from "./use-experimental-features.ts";
import { useUpdateExperimentalFeature } from "./use-update-experimental-feature.ts";

test("a feature changes on the backend where it was switched, also when another is active by then", async () => {
  const [one, other] = [await openTestAgentServer(), await openTestAgentServer()];
  // The second backend gets an id of its own, so that a selection by id can tell the two apart.
  setRegisteredBackends(() => [one.backend, { ...other.backend, id: "other" }]);
  const select = (backendId: string) => setActiveBackendSelection({ backendId, orgId: null });
  select(one.backend.id);
  const { result } = renderTestHook(() => ({
    features: useExperimentalFeatures().data,
    ...useUpdateExperimentalFeature(),
  }));
  const key = "conversation_mentions";
  const shows = (enabled: boolean) =>
    vi.waitFor(() => {
      // Before the list has arrived this is undefined, which is neither true nor false, so waiting
      // for false also waits for a real answer.
      const feature = result.current.features?.find((known) => known.key === key);
      expect(feature?.enabled).toBe(enabled);
    }, 5000);

  await shows(false);
  // Both happen in one act, so the other backend is selected right after the change was sent off,
  // without waiting for its answer.
  act(() => {
    result.current.mutate({ key, enabled: true });
    select("other");
  });
  await vi.waitFor(() => expect(result.current.isPending).toBe(false));
  // The list shown now belongs to the other backend, where the feature must still be off.
  await shows(false);
  act(() => select(one.backend.id));
  await shows(true);
});
