/*
 * Joins a conversation's stored state with changes that are held in memory for ids that aren't
 * persisted. For persisted ids, a setter writes to storage, an event makes the hook read the raw
 * text again, and the parsed result becomes the state. For the others, the setter updates React
 * state, which is laid over the defaults.
 */
import { useCallback, useMemo, useState, useSyncExternalStore } from "react";
import { readBrowserStorage } from "#/utils/browser/browser-storage.ts";
import {
  CONVERSATION_STATE_UPDATED_EVENT,
  type ConversationState,
  getConversationStateKey,
  isPersistedConversationId,
  parseConversationState,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";

type ChangeState = (changes: Partial<ConversationState>, draftRevision?: string | null) => void;

/**
 * `change` merges partial states, so a setter names only the fields it touches.
 */
function buildSetters(change: ChangeState) {
  const setField =
    <Field extends keyof ConversationState>(field: Field) =>
    (value: ConversationState[Field]) =>
      change({ [field]: value });
  return {
    setSelectedTab: setField("selectedTab"),
    setUnpinnedTabs: setField("unpinnedTabs"),
    setUnpinnedOverviewSections: setField("unpinnedOverviewSections"),
    setUnpinnedOverviewGitParts: setField("unpinnedOverviewGitParts"),
    setConversationMode: setField("conversationMode"),
    setDraftMessage: (draftMessage: string | null, draftRevision?: string | null) =>
      change({ draftMessage }, draftRevision),
    setRightPanelShown: setField("rightPanelShown"),
    setFilesTabDiffView: setField("filesTabDiffView"),
    setFilesTabContentViewMode: setField("filesTabContentViewMode"),
    setFilesTabTreeVisible: setField("filesTabTreeVisible"),
    // Both fields go in one change, so no reader sees the new paths with the old selection.
    setFilesTabOpenState: (openPaths: readonly string[], selectedPath: string | null) =>
      change({ filesTabOpenPaths: openPaths, filesTabSelectedPath: selectedPath }),
    setClosedErrorId: setField("closedErrorId"),
  };
}

/** What a conversation's screen remembers, in step with this window and all others. */
export function useConversationLocalState(conversationId: string) {
  const subscribe = useCallback(
    (reload: () => void) => {
      // Browsers send this event to other windows only; changes made in this one arrive through
      // the custom event below.
      const onStorage = ({ key }: StorageEvent) => {
        // Without a key, the whole storage was emptied.
        if (key === null || key === getConversationStateKey(conversationId)) reload();
      };
      const onUpdate = (event: Event) => {
        if ((event as CustomEvent).detail.conversationId === conversationId) reload();
      };
      window.addEventListener("storage", onStorage);
      window.addEventListener(CONVERSATION_STATE_UPDATED_EVENT, onUpdate);
      return () => {
        window.removeEventListener("storage", onStorage);
        window.removeEventListener(CONVERSATION_STATE_UPDATED_EVENT, onUpdate);
      };
    },
    [conversationId],
  );
  const isPersisted = isPersistedConversationId(conversationId);
  // The snapshot is the raw string because React compares snapshots by identity: an object parsed
  // anew on each read would count as a change every time.
  const stored = useSyncExternalStore(
    subscribe,
    () =>
      isPersisted
        ? readBrowserStorage("localStorage", getConversationStateKey(conversationId))
        : null,
    () => null,
  );
  const storedState = useMemo(() => parseConversationState(stored), [stored]);

  // Tagged with its conversation, because this state outlives a change of `conversationId`.
  const [unstored, setUnstored] = useState({ conversationId, changes: {} });
  const setters = useMemo(
    () =>
      buildSetters((changes, draftRevision) => {
        if (isPersisted) setConversationState(conversationId, changes, draftRevision);
        else {
          // Changes of another conversation are dropped, not merged: after a move from "task-1" to
          // "task-2", the first change starts from nothing.
          setUnstored((previous) => ({
            conversationId,
            changes:
              previous.conversationId === conversationId
                ? { ...previous.changes, ...changes }
                : changes,
          }));
        }
      }),
    [conversationId, isPersisted],
  );
  const state = useMemo<ConversationState>(
    () =>
      unstored.conversationId === conversationId
        ? { ...storedState, ...unstored.changes }
        : storedState,
    [storedState, unstored, conversationId],
  );
  return { state, ...setters };
}
