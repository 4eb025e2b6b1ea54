import { type QueryClient, type QueryKey, useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { WORKSPACE_QUERY_KEYS } from "./query-keys.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { useFileRevisionStore } from "#/stores/file-revision-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isBashObservationEvent, isObservationEvent } from "#/utils/conversations/event-guards.ts";

const WORKSPACE_REFRESH_INTERVAL_MS = 2000;

/** A planning agent's events may come a little late, and then stand before others. */
const LATE_REACH = 50;

const EDITORS: ReadonlySet<string> = new Set([
  "FileEditorObservation",
  "StrReplaceEditorObservation",
  "PlanningFileEditorObservation",
]);

const isFileEdit = (event: ConversationEvent): boolean =>
  isObservationEvent(event) &&
  EDITORS.has(event.observation.kind) &&
  event.observation.command !== "view";

/** Refreshes at once, then once for all that happens within each interval. */
function createRefresh(queryClient: QueryClient) {
  let timer: number | undefined;
  let lastRefresh = -Infinity;
  let hasEdits = false;

  function refresh() {
    timer = undefined;
    lastRefresh = performance.now();
    const { fileContents, ...others } = WORKSPACE_QUERY_KEYS;
    const stale: QueryKey[] = Object.values(others);
    if (hasEdits) {
      stale.push(fileContents);
      useFileRevisionStore.getState().bump();
    }
    hasEdits = false;
    for (const queryKey of stale) void queryClient.invalidateQueries({ queryKey });
  }
  return {
    request(isEdit: boolean) {
      hasEdits ||= isEdit;
      if (timer !== undefined) return;
      const wait = lastRefresh + WORKSPACE_REFRESH_INTERVAL_MS - performance.now();
      if (wait <= 0) refresh();
      else timer = window.setTimeout(refresh, wait);
    },
    cancel() {
      clearTimeout(timer);
      timer = undefined;
    },
  };
}

/** What the page shows of the workspace follows the agent's edits and commands. */
export function useWorkspaceQueryRefresh(): void {
  const queryClient = useQueryClient();
  const [refresh] = useState(() => createRefresh(queryClient));
  const events = useEventStore((store) => store.events);
  const [seen] = useState(() => new WeakSet<ConversationEvent>());
  useEffect(() => () => refresh.cancel(), [refresh]);

  useEffect(() => {
    let hasEdit = false;
    let hasCommand = false;
    let known = 0;
    for (let index = events.length - 1; index >= 0 && known < LATE_REACH; index -= 1) {
      const event = events.at(index);
      if (!event) break;
      if (seen.has(event)) known += 1;
      else {
        seen.add(event);
        hasEdit ||= isFileEdit(event);
        hasCommand ||= isBashObservationEvent(event);
      }
    }
    if (hasEdit || hasCommand) refresh.request(hasEdit);
  }, [events, refresh, seen]);
}
