// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { toTaskConversationId } from "./start-task-id.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { getStartTaskInterval, usePendingStartTasks } from "./use-pending-start-tasks.ts";

/**
 * Taken from the function's own parameter, as it has no exported name.
 */
type State = Parameters<typeof getStartTaskInterval>[0]["state"];

test.each([
  ["while it works", { status: "success", data: { status: "WORKING" } }, 3000],
  ["when it can't be read", { status: "error", data: { status: "WORKING" } }, false],
  ["once it is ready", { status: "success", data: { status: "READY" } }, false],
  [
    "until its conversation has a title",
    {
      status: "success",
      data: {
        status: "READY",
        title_generation: { status: "pending", deadline_at: "2026-01-01T00:00:10Z" },
      },
    },
    500,
  ],
  [
    "when the title is overdue",
    {
      status: "success",
      data: {
        status: "READY",
        title_generation: { status: "pending", deadline_at: "2026-01-01T00:00:00Z" },
      },
    },
    false,
  ],
])("a start is followed %s", (_case, state, expected) => {
  // The clock stands between the two deadlines: five seconds before 00:00:10, so the title is
  // still asked for every 500 ms, and five seconds after 00:00:00, where a READY task gives no
  // interval any more.
  const now = Date.parse("2026-01-01T00:00:05Z");
  // The cases hold only the fields that the function reads, hence the cast by way of `unknown`.
  expect(getStartTaskInterval({ state: state as unknown as State }, now)).toBe(expected);
});

test("a start shows until the list has its conversation, and not again when that is deleted", () => {
  const cloud = { id: "cloud", name: "", host: "http://127.0.0.1:1", apiKey: "", kind: "cloud" };
  // In `cloud` the kind has widened to a string, so it is given again as a literal.
  setRegisteredBackends(() => [{ ...cloud, kind: "cloud" }]);
  setActiveBackendSelection({ backendId: "cloud", orgId: "org" });
  const { begin, update } = useConversationLaunchStore.getState();
  const launch = { backendId: "cloud", orgId: "org", message: "Hello", request: {} };
  update(begin(launch), { targetId: toTaskConversationId("here") });
  // A launch of another organisation, which must not show up beside the first.
  update(begin({ ...launch, orgId: "other" }), { targetId: toTaskConversationId("elsewhere") });

  // What is put into the cache below never gets stale, so the hook takes the task from there and
  // doesn't ask for it when it mounts.
  const queryClient = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  const task = { id: "here", status: "READY", app_conversation_id: "conversation", request: {} };
  queryClient.setQueryData(CONVERSATION_QUERY_KEYS.startTask("here"), task);
  // The hook's callback reads this variable anew at each render, so a new set and a `rerender`
  // stand for a list that has changed.
  let listedIds = new Set<string>();
  const { result, rerender } = renderTestHook(
    () => usePendingStartTasks(10, listedIds),
    queryClient,
  );
  expect(result.current.tasks).toEqual([task]);
  listedIds = new Set(["conversation"]);
  rerender();
  expect(result.current.tasks).toEqual([]);
  // The conversation leaves the list, as after a deletion. The launch was marked as listed in the
  // render before, and that mark keeps the task away.
  listedIds = new Set();
  rerender();
  expect(result.current.tasks).toEqual([]);
});
