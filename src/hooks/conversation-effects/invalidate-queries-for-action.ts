/*
 * Maps an agent's action to the cached queries it can make outdated: the list of changes, the diff
 * of one file or the details of the conversation. An action that fits none of the cases touches
 * nothing.
 */
import type { QueryClient, QueryKey } from "@tanstack/react-query";
import type { ActionEvent } from "@velquin/agent-server-client";
import { CONVERSATION_QUERY_KEYS, WORKSPACE_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useModelStore } from "#/stores/model-store.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { stripWorkspacePrefix } from "#/utils/conversations/workspace-paths.ts";

const EDITOR_ACTIONS: readonly string[] = ["StrReplaceEditorAction", "FileEditorAction"];

/** Marks what the agent is about to change as outdated. */
export function invalidateQueriesForAction(
  { action, tool_name }: ActionEvent,
  conversationId: string,
  queryClient: QueryClient,
): void {
  // A refetch already under way goes on instead of being cancelled and restarted by each action in
  // a quick series.
  const invalidate = (queryKey: QueryKey) =>
    void queryClient.invalidateQueries({ queryKey }, { cancelRefetch: false });

  const isEdit = EDITOR_ACTIONS.includes(action.kind);
  if (isEdit || action.kind === "ExecuteBashAction") {
    invalidate([...WORKSPACE_QUERY_KEYS.changes, conversationId]);
  }
  // Only an edit names its file. A shell command may change others, but refreshes just the list of
  // changes.
  if (isEdit && isFilledText(action.path)) {
    invalidate([...WORKSPACE_QUERY_KEYS.diffs, conversationId, stripWorkspacePrefix(action.path)]);
  }
  if (tool_name === "SwitchLLMTool") {
    invalidate(CONVERSATION_QUERY_KEYS.detailsOf(conversationId));
    useModelStore.getState().clearActiveProfile(conversationId);
  }
}
