import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { isSandboxUnavailable } from "#/utils/conversations/sandbox-status.ts";
import { RightPanelToggle } from "./right-panel-toggle.tsx";

/** The buttons at the end of the header. */
export function HeaderActions() {
  const { data: record } = useConversationRecord();
  const isArchived = isSandboxUnavailable(record?.sandbox_status);
  return (
    <div className="ms-auto flex shrink-0 items-center gap-1">
      <RightPanelToggle isArchived={isArchived} />
    </div>
  );
}
