import { type ReactNode, useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { SidebarMobileMenuToggle } from "#/components/blocks/navigation/sidebar-mobile-menu-toggle.tsx";
import { useSidebarMobileNav } from "#/components/blocks/navigation/sidebar-mobile-nav.tsx";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/use-breakpoint.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { useSwipeRightGesture } from "#/hooks/use-swipe-right-gesture.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { HeaderActions, SidePanel } from "./later-parts.ts";

function ConversationHeader({ children }: { children: ReactNode }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useConversationId();
  const { data: record, isLoading } = useConversationRecord();
  const hasJustStarted = useConversationLaunchStore(({ launches }) =>
    Object.values(launches).some((launch) => launch?.targetId === conversationId),
  );
  const isUnknown = isLoading && !hasJustStarted;
  const title = record?.title?.trim() || (isUnknown ? "" : t(I18nKey.SIDEBAR$NEW_CHAT));
  return (
    <header className="border-border-subtle @container flex h-12 shrink-0 items-center gap-1 border-b px-2 md:h-11 md:px-4">
      <SidebarMobileMenuToggle />
      <h1 title={title} className="truncate text-sm font-medium">
        <bdi>{title}</bdi>
      </h1>
      {children}
    </header>
  );
}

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
  children: ReactNode;
};

/** The body of a conversation's page. */
export function ConversationLayout({ panel, overview, children }: ConversationLayoutProps) {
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
        <ConversationHeader>{panel && <HeaderActions overview={overview} />}</ConversationHeader>
        <div className="min-h-0 flex-1">{children}</div>
      </div>
      {panel && <SidePanel containerRef={rowRef}>{panel}</SidePanel>}
    </div>
  );
}
