import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { useEventStore } from "#/stores/event-store.ts";
import { useFileRevisionStore } from "#/stores/file-revision-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isBashObservationEvent, isObservationEvent } from "#/utils/event-guards.ts";

const WORKSPACE_REFRESH_INTERVAL_MS = 2000;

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
    const stale = ["file_changes", "file_diff", "git_commits", "workspace-files"];
    if (hasEdits) {
      stale.push("workspace-file-content");
      useFileRevisionStore.getState().bump();
    }
    hasEdits = false;
    for (const key of stale) void queryClient.invalidateQueries({ queryKey: [key] });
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
  const newest = useRef<ConversationEvent>(undefined);
  useEffect(() => () => refresh.cancel(), [refresh]);

  useEffect(() => {
    const last = newest.current;
    newest.current = events.at(-1);
    let hasEdit = false;
    let hasCommand = false;
    for (let index = events.length - 1; index >= 0; index -= 1) {
      const event = events.at(index);
      if (!event || event === last) break;
      hasEdit ||= isFileEdit(event);
      hasCommand ||= isBashObservationEvent(event);
    }
    if (hasEdit || hasCommand) refresh.request(hasEdit);
  }, [events, refresh]);
}
