import { type ReactNode, useEffect, useRef } from "react";
import { useSidebarMobileNav } from "#/components/blocks/navigation/sidebar-mobile-nav.tsx";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { useSwipeRightGesture } from "#/hooks/page/use-swipe-right-gesture.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { ConversationHeader } from "./header/conversation-header.tsx";
import type { TranscriptExport } from "./header/transcript-export.ts";
import { HeaderActions, SidePanel } from "./later-parts.ts";

/** The right-hand panel of the last conversation stays only if the user has asked for it. */
function usePanelChoice(): void {
  const { conversationId } = useConversationId();
  const hasToggled = useConversationStore((store) => store.hasRightPanelToggled);
  useEffect(() => {
    useConversationStore.getState().setIsRightPanelShown(hasToggled);
  }, [conversationId, hasToggled]);
}

type ConversationLayoutProps = {
  /** What can be opened beside the chat. None while the conversation is still being created. */
  panel?: ReactNode;
  /** What the conversation works on, for a peek at it. */
  overview?: ReactNode;
  transcriptExport?: TranscriptExport;
  children: ReactNode;
};

/** The body of a conversation's page. */
export function ConversationLayout({
  panel,
  overview,
  transcriptExport,
  children,
}: ConversationLayoutProps) {
  usePanelChoice();
  const rowRef = useRef<HTMLDivElement>(null);
  const sidebar = useSidebarMobileNav();
  const isPhone = useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  const swipe = useSwipeRightGesture({ enabled: isPhone, onSwipe: sidebar.toggle });
  return (
    <div
      ref={rowRef}
      data-testid="conversation"
      className="relative flex h-full min-h-0 overflow-x-clip"
    >
      <div {...swipe} className="flex min-w-0 flex-1 flex-col">
        <ConversationHeader transcriptExport={transcriptExport}>
          {panel && <HeaderActions overview={overview} />}
        </ConversationHeader>
        <div className="min-h-0 flex-1">{children}</div>
      </div>
      {panel && <SidePanel containerRef={rowRef}>{panel}</SidePanel>}
    </div>
  );
}
