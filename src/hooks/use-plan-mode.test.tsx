// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, expect, test } from "vitest";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { CurrentConversation } from "#/api/current-conversation.ts";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePlanMode } from "./use-plan-mode.ts";

afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

function renderPlanMode(conversationId: string) {
  // Both hooks run under one query client, and `useIsMutating` counts the mutations of that
  // client. This is how the second hook learns of a creation that the first has begun.
  const queryClient = new QueryClient();
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queryClient}>
      <ActiveBackendProvider telemetry={telemetry}>
        <NavigationProvider
          value={{ conversationId, currentPath: "/", isNavigating: false, navigate() {} }}
        >
          {children}
        </NavigationProvider>
      </ActiveBackendProvider>
    </QueryClientProvider>
  );
  // Two parts of the page can ask for a planner.
  return renderHook(() => [usePlanMode(), usePlanMode()] as const, { wrapper });
}

test("a conversation gets one planner, and a task comes back that none was there for", async () => {
  const { id, backend, received } = await openTestConversation();
  const setFaults = (...faults: object[]) =>
    fetch(`${backend.host}/api/stand-in/faults`, {
      method: "PUT",
      headers: { "X-Session-API-Key": backend.apiKey },
      body: JSON.stringify({ faults }),
    });
  const { result } = renderPlanMode(id);
  // Until the record has loaded, `handlePlanClick` switches the mode and creates nothing. The
  // conversation must also be the current one, or the outcome would go to browser storage and not
  // to the store.
  await waitFor(() => expect(CurrentConversation.getCurrentConversation()?.id).toBe(id));

  await setFaults({ method: "POST", path: "/api/conversations", status: 503 });
  act(() => result.current[0].handlePlanClick(undefined, "a house"));
  const getStore = useConversationStore.getState;
  await waitFor(() =>
    expect(getStore().messageRestoreIfEmpty).toMatchObject({
      text: "/plan a house",
      conversationId: id,
    }),
  );
  // This needs no wait of its own: `createLocalPlanner` sets the mode back before it throws again,
  // and the message is restored after that.
  expect(getStore().conversationMode).toBe("code");

  // The delay keeps the first creation pending long enough for the second click to fall into it.
  // This list has to take the place of the 503 above, or no planner would start.
  await setFaults({ method: "POST", path: "/api/conversations", delay_ms: 200 });
  const countStarts = () =>
    received.filter(({ line }) => line === "POST /api/conversations").length;
  // Earlier starts, such as the failed one above, may be among the received lines already, so the
  // test compares with a count taken just before the clicks.
  const before = countStarts();
  act(() => result.current[0].handlePlanClick());
  // The handler looks at the `isCreatingConversation` of its own render, so the second hook must
  // have rendered with true before it is clicked.
  await waitFor(() => expect(result.current[1].isCreatingConversation).toBe(true));
  act(() => result.current[1].handlePlanClick());
  await waitFor(() => expect(result.current[1].hasPlanner).toBe(true));
  expect(countStarts()).toBe(before + 1);
  expect(getStore().conversationMode).toBe("plan");
});
