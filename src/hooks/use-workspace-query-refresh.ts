import { type QueryClient, type QueryKey, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { WORKSPACE_QUERY_KEYS } from "./query-keys.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { useFileRevisionStore } from "#/stores/file-revision-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isBashObservationEvent, isObservationEvent } from "#/utils/conversations/event-guards.ts";
import { getToolFamily } from "#/utils/conversations/tool-families.ts";

const WORKSPACE_REFRESH_INTERVAL_MS = 2000;

/** A planning agent's events may come a little late, and then stand before others. */
const LATE_REACH = 50;

/** The path of the file that the agent has edited; empty where the tool doesn't tell. */
function getEditedFile(event: ConversationEvent): string | null {
  if (!isObservationEvent(event)) return null;
  const { observation } = event;
  const isEdit = ["edit", "plan"].includes(getToolFamily(observation));
  if (!isEdit || observation.command === "view") return null;
  return typeof observation.path === "string" ? observation.path : "";
}

type WorkspaceChanges = { editedFiles: string[]; hasCommand: boolean };

/** Refreshes at once, then once for all that happens within each interval. */
function createRefresh(queryClient: QueryClient) {
  let timer: number | undefined;
  let lastRefresh = -Infinity;
  let editedFiles: string[] = [];
  let hasCommand = false;

  function refresh() {
    timer = undefined;
    lastRefresh = performance.now();
    const { lineTotals, ...others } = WORKSPACE_QUERY_KEYS;
    if (editedFiles.length > 0) useFileRevisionStore.getState().bump();
    for (const queryKey of Object.values(others)) {
      void queryClient.invalidateQueries({ queryKey });
    }

    // There is one for each changed file, of which there may be hundreds. Those that still wait for
    // their turn keep it, else the last would never have theirs.
    const mayHaveChanged = (file: string) =>
      hasCommand || editedFiles.some((edited) => `/${edited}`.endsWith(`/${file}`));
    const isStale = ({ queryKey }: { queryKey: QueryKey }) =>
      mayHaveChanged(String(queryKey.at(-1)));
    void queryClient.invalidateQueries(
      { queryKey: lineTotals, predicate: isStale },
      { cancelRefetch: false },
    );
    editedFiles = [];
    hasCommand = false;
  }
  return {
    request(changes: WorkspaceChanges) {
      editedFiles.push(...changes.editedFiles);
      hasCommand ||= changes.hasCommand;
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

/** Reads the events as they come, until the returned function is called. */
function followEvents(queryClient: QueryClient): () => void {
  const refresh = createRefresh(queryClient);
  const seen = new WeakSet<ConversationEvent>();

  function readNewEvents({ events }: ReturnType<typeof useEventStore.getState>): void {
    const editedFiles: string[] = [];
    let hasCommand = false;
    let known = 0;
    for (let index = events.length - 1; index >= 0 && known < LATE_REACH; index -= 1) {
      const event = events.at(index);
      if (!event) break;
      if (seen.has(event)) known += 1;
      else {
        seen.add(event);
        const editedFile = getEditedFile(event);
        if (editedFile !== null) editedFiles.push(editedFile);
        hasCommand ||= isBashObservationEvent(event);
      }
    }
    if (editedFiles.length > 0 || hasCommand) refresh.request({ editedFiles, hasCommand });
  }
  readNewEvents(useEventStore.getState());
  const unsubscribe = useEventStore.subscribe((state, previous) => {
    if (state.events !== previous.events) readNewEvents(state);
  });
  return () => {
    unsubscribe();
    refresh.cancel();
  };
}

const following = new Map<QueryClient, { screens: number; stop: () => void }>();

/** What the page shows of the workspace follows the agent's edits and commands. */
export function useWorkspaceQueryRefresh(): void {
  const queryClient = useQueryClient();
  // The chat and the panel beside it both need it, and each alone in a narrow window: one serves all.
  useEffect(() => {
    const current = following.get(queryClient) ?? { screens: 0, stop: followEvents(queryClient) };
    following.set(queryClient, current);
    current.screens += 1;
    return () => {
      current.screens -= 1;
      if (current.screens > 0) return;
      current.stop();
      following.delete(queryClient);
    };
  }, [queryClient]);
}
