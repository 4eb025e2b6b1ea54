import type { ReactNode } from "react";
import { SidebarMobileMenuToggle } from "#/components/blocks/navigation/sidebar-mobile-menu-toggle.tsx";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { ConversationName } from "./conversation-name.tsx";
import { ServerStatus } from "./server-status.tsx";
import type { TranscriptExport } from "./transcript-export.ts";

/** Above the chat: how the conversation's server is, the conversation's name, and the host's buttons. */
export function ConversationHeader({
  transcriptExport,
  children,
}: {
  transcriptExport?: TranscriptExport;
  children: ReactNode;
}) {
  const { conversationId } = useConversationId();
  return (
    <header className="border-border-subtle @container flex h-12 shrink-0 items-center gap-1 border-b px-2 md:h-11 md:px-4">
      <SidebarMobileMenuToggle />
      {/* A field or question that is open belongs to its conversation. */}
      <ServerStatus key={`status ${conversationId}`} />
      <ConversationName key={conversationId} transcriptExport={transcriptExport} />
      {children}
    </header>
  );
}
