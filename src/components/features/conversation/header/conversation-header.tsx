import type { ReactNode } from "react";
import { SidebarMobileMenuToggle } from "#/components/blocks/navigation/sidebar-mobile-menu-toggle.tsx";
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
  return (
    <header className="border-border-subtle flex h-12 shrink-0 items-center gap-1 border-b px-2 md:h-11 md:px-4">
      <SidebarMobileMenuToggle />
      <ServerStatus />
      <ConversationName transcriptExport={transcriptExport} />
      {children}
    </header>
  );
}
