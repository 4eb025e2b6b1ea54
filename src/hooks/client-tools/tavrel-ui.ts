import { CurrentConversation } from "#/api/current-conversation.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useFilesTabStore } from "#/stores/files-tab-store.ts";
import {
  type ConversationTab,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { toWorkspaceRelativePath } from "#/utils/conversations/workspace-paths.ts";

const TABS: ReadonlyMap<unknown, ConversationTab> = new Map([
  ["files", "files"],
  // The editor has no tab of its own any more.
  ["vscode", "files"],
  ["browser", "browser"],
  ["terminal", "terminal"],
  ["planner", "planner"],
  ["tasklist", "tasklist"],
]);

const tabSelectionListeners = new Set<() => void>();

/** Hears of each tab that is opened for the user. Returns the end of it. */
export function subscribeTabSelection(listener: () => void): () => void {
  tabSelectionListeners.add(listener);
  return () => tabSelectionListeners.delete(listener);
}

/** Shows a tab of the panel, in a narrow window as a page of its own. */
export function openTab(tab: ConversationTab, conversationId: string | null): void {
  const panel = useConversationStore.getState();
  panel.setSelectedTab(tab);
  if (conversationId) setConversationState(conversationId, { selectedTab: tab });
  if (!panel.isRightPanelShown) {
    panel.setHasRightPanelToggled(true);
    panel.setIsRightPanelShown(true);
  }
  for (const listener of tabSelectionListeners) listener();
}

function openFile(path: unknown, conversationId: string | null): void {
  openTab("files", conversationId);
  if (!isFilledText(path)) return;
  const workingDir = CurrentConversation.getCurrentConversation()?.workspace.working_dir;
  const file = toWorkspaceRelativePath(path, workingDir);
  if (file) useFilesTabStore.getState().setSelectedPath(file, conversationId);
}

/** Shows the user what the agent wants them to see. */
export function dispatchTavrelUIAction(
  action: Record<string, unknown>,
  conversationId: string | null,
): void {
  switch (action.command) {
    case "navigate_to_file":
    case "show_preview":
      openFile(action.path, conversationId);
      break;
    case "open_tab": {
      const tab = TABS.get(action.tab);
      if (tab) openTab(tab, conversationId);
      else if (action.tab) {
        console.warn("[tavrel_ui] Ignoring open_tab with unknown tab:", action.tab);
      }
    }
  }
}

/** For a file that the chat names. */
export function openFileInFilesTab(
  path: string,
  conversationId = CurrentConversation.getCurrentConversation()?.id ?? null,
): void {
  openFile(path, conversationId);
}
