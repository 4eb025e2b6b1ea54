// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useEventStore } from "#/stores/event-store.ts";
import { useFileRevisionStore } from "#/stores/file-revision-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { useWorkspaceQueryRefresh } from "./use-workspace-query-refresh.ts";

/**
 * Serves both times and ids. The default argument takes one number and the id the next, so the
 * first event is event-2 at second 1, the second event-4 at second 3: later calls get later times.
 */
let count = 0;
const observe = (observation: object, second = ++count) =>
  ({
    id: `event-${++count}`,
    kind: "ObservationEvent",
    source: "environment",
    timestamp: new Date(second * 1000).toISOString(),
    tool_name: "tool",
    tool_call_id: "call",
    action_id: "action",
    observation,
  }) as unknown as ConversationEvent;
const edit = (command: string, path?: string) =>
  observe({ kind: "FileEditorObservation", command, path });
const run = () => observe({ kind: "TerminalObservation", content: [] });

test("what the page knows of the workspace is read anew after edits and commands, but not for each", async () => {
  const queryClient = new QueryClient();
  const keys = ["file_diff", "workspace-file-content", "settings"];
  // Setting data also clears the invalidated mark, so each phase starts with nothing stale.
  const readAnew = () => {
    for (const key of keys) queryClient.setQueryData([key, "a"], 1);
  };
  const getStale = () => keys.filter((key) => queryClient.getQueryState([key, "a"])?.isInvalidated);
  const add = (event: ConversationEvent) => act(() => useEventStore.getState().addEvent(event));
  const { unmount } = renderTestHook(useWorkspaceQueryRefresh, queryClient);
  // The panel beside the chat comes and goes.
  renderTestHook(useWorkspaceQueryRefresh, queryClient).unmount();
  readAnew();

  // Viewing is no edit. It neither refreshes nor starts the interval, so the command below still
  // refreshes at once.
  add(edit("view"));
  expect(getStale()).toEqual([]);
  const revision = useFileRevisionStore.getState().count;
  add(run());
  expect(getStale()).toEqual(["file_diff", "workspace-file-content"]);
  // Only a reported edit raises the revision; a command makes the queries stale but leaves the
  // count.
  expect(useFileRevisionStore.getState().count).toBe(revision);

  readAnew();
  add(run());
  // Comes late, from the other stream.
  add(observe({ kind: "PlanningFileEditorObservation" }, 1));
  add(run());
  // The three events fall within the interval after the first refresh, so they are only noted so
  // far.
  expect(getStale()).toEqual([]);
  await vi.waitFor(() => expect(getStale()).toEqual(["file_diff", "workspace-file-content"]));
  // The late planning edit was noticed although it stands before known events, and the shared
  // refresh raised the count once.
  expect(useFileRevisionStore.getState().count).toBe(revision + 1);

  readAnew();
  add(run());
  // The last user's unmount also cancels the refresh that the command has just put off.
  unmount();
  expect(getStale()).toEqual([]);
});

test("lines are counted anew in the file that was edited, and in all after a command", () => {
  const queryClient = new QueryClient();
  const files = ["app.ts", "src/app.ts"];
  // The file comes last in the key, which is where the refresh looks for it.
  const toKey = (file: string) => ["conversation_overview_file_diff", "c1", file];
  const add = (event: ConversationEvent) => {
    // A newly mounted hook reads the events already in the store, so those of the previous call
    // have to go first.
    useEventStore.getState().clearEventsForConversation(null);
    const { unmount } = renderTestHook(useWorkspaceQueryRefresh, queryClient);
    for (const file of files) queryClient.setQueryData(toKey(file), 1);
    act(() => useEventStore.getState().addEvent(event));
    // Ends the following, so the next call starts without an interval and its refresh comes at
    // once.
    unmount();
    return files.filter((file) => queryClient.getQueryState(toKey(file))?.isInvalidated);
  };

  expect(add(edit("create", "/projects/other.ts"))).toEqual([]);
  // Paths match at whole segments only: "/my-app.ts" doesn't end with "/app.ts".
  expect(add(edit("create", "/projects/my-app.ts"))).toEqual([]);
  // The edited path ends with "/app.ts" but not with "/src/app.ts", so the second file stays.
  expect(add(edit("create", "/projects/app.ts"))).toEqual(["app.ts"]);
  expect(add(run())).toEqual(files);
});
