import type { ReactNode } from "react";
import { getDefaultConversationTitle } from "#/api/agent-server-adapter/app-conversation.ts";
import { useConversationRecord } from "#/hooks/query/use-conversation-record.ts";

function ConversationHeader() {
  const { data: record } = useConversationRecord();
  const title = record?.title?.trim() || (record ? getDefaultConversationTitle(record.id) : "");
  return (
    <header className="border-border-subtle flex h-11 shrink-0 items-center border-b px-4">
      <h1 title={title} className="truncate text-sm font-medium">
        {title}
      </h1>
    </header>
  );
}

/** The body of a conversation's page. */
export function ConversationLayout({ children }: { children: ReactNode }) {
  return (
    <div data-testid="conversation" className="flex h-full min-h-0 flex-col">
      <ConversationHeader />
      <div className="min-h-0 flex-1">{children}</div>
    </div>
  );
}
