// @vitest-environment jsdom
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { useLeaveRemovedBackend } from "./use-leave-removed-backend.ts";

/**
 * The hook reads contexts, so it needs a component below the `NavigationProvider` to run in.
 */
function Page() {
  useLeaveRemovedBackend();
  return null;
}

test("a conversation is left when its backend is removed, and not again by a switch", () => {
  // `map` returns an array of unknown length; the cast to a tuple gives each of the three a
  // definite type.
  const [one, two, three] = ["one", "two", "three"].map((id): Backend => ({
    id,
    name: id,
    host: `http://${id}`,
    apiKey: "",
    kind: "local",
  })) as [Backend, Backend, Backend];
  setRegisteredBackends(() => [one, two, three]);
  // Starts with the last backend, so that both steps below change the active id.
  setActiveBackendSelection({ backendId: "three", orgId: null });
  const navigate = vi.fn<(path: string) => void>();
  const place = { currentPath: "/conversations/1", conversationId: "1", isNavigating: false };
  renderTestElement(
    <NavigationProvider value={{ ...place, navigate }}>
      <Page />
    </NavigationProvider>,
  );
  // A link to a conversation elsewhere does both by itself.
  act(() => setActiveBackendSelection({ backendId: "two", orgId: null }));
  // The active id went from `three` to `two`, but `three` is still registered, so the page stays.
  expect(navigate).not.toHaveBeenCalled();
  // Now the active `two` itself disappears. The hook sees a new active id, misses the previous one
  // in the list and leaves the conversation.
  act(() => setRegisteredBackends(() => [one]));
  // Comparing the whole list of calls also proves that it navigated just once.
  expect(navigate.mock.calls).toEqual([["/conversations"]]);
});
