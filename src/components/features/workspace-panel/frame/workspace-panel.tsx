import { ConversationTabContent } from "./conversation-tab-content.tsx";

/** Files, commits, terminal and what else the agent has at hand, one tab at a time. */
export function WorkspacePanel() {
  return (
    <div className="flex h-full flex-col">
      <div className="min-h-0 flex-1">
        <ConversationTabContent />
      </div>
    </div>
  );
}
