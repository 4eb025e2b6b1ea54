import type { ReactNode } from "react";
import { useWorkspaceQueryRefresh } from "#/hooks/use-workspace-query-refresh.ts";
import { ConversationTabContent } from "./conversation-tab-content.tsx";
import { ConversationTabs } from "./conversation-tabs.tsx";
import { EditorLinkButton } from "./editor-link-button.tsx";
import { PlannerBuildBar } from "./planner-build-bar.tsx";

type WorkspacePanelProps = {
  onBuildPlan: () => void;
  /** Stands before the tabs. */
  children?: ReactNode;
};

/** Files, commits, terminal and what else the agent has at hand, one tab at a time. */
export function WorkspacePanel({ onBuildPlan, children }: WorkspacePanelProps) {
  useWorkspaceQueryRefresh();
  return (
    <div className="flex h-full flex-col">
      <div className="border-border-subtle flex h-11 shrink-0 items-center gap-2 border-b px-2">
        {children}
        <ConversationTabs />
        <EditorLinkButton />
      </div>
      <PlannerBuildBar onBuild={onBuildPlan} />
      <div className="min-h-0 flex-1">
        <ConversationTabContent />
      </div>
    </div>
  );
}
