/*
 * Lines up the git, overview and right panel buttons at the end of the header. The record is read
 * once here, so that all three agree on whether the conversation is archived.
 */
import type { ReactNode } from "react";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { isSandboxUnavailable } from "#/utils/conversations/sandbox-status.ts";
import { GitActionsToggle } from "./git-actions-toggle.tsx";
import { OverviewToggle } from "./overview-toggle.tsx";
import { RightPanelToggle } from "./right-panel-toggle.tsx";

/** The buttons at the end of the header. */
export function HeaderActions({ overview }: { overview: ReactNode }) {
  const { data: record } = useConversationRecord();
  const isArchived = isSandboxUnavailable(record?.sandbox_status);
  // The git provider falls back to "github" while the record is loading and when it names none.
  return (
    <div className="ms-auto flex shrink-0 items-center gap-1">
      <GitActionsToggle isArchived={isArchived} gitProvider={record?.git_provider ?? "github"} />
      <OverviewToggle isArchived={isArchived}>{overview}</OverviewToggle>
      <RightPanelToggle isArchived={isArchived} />
    </div>
  );
}
