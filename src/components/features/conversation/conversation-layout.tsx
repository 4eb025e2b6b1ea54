import {
  type ComponentType,
  type ReactNode,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from "react";
import { MinimalComposerProvider } from "#/components/blocks/composer/minimal-composer-context.tsx";
import { useSidebarMobileNav } from "#/components/blocks/navigation/sidebar-mobile-nav.tsx";
import { useIsSetupConversation } from "#/hooks/automations/use-is-setup-conversation.ts";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { useSwipeRightGesture } from "#/hooks/page/use-swipe-right-gesture.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { ConversationHeader } from "./header/conversation-header.tsx";
import type { TranscriptExport } from "./header/transcript-export.ts";
import { cn } from "#/utils/cn.ts";
import { HeaderActions, SidePanel } from "./later-parts.ts";

/** The right-hand panel of the last conversation stays only if the user has asked for it. */
function usePanelChoice(): void {
  const { conversationId } = useConversationId();
  const hasToggled = useConversationStore((store) => store.hasRightPanelToggled);
  useEffect(() => {
    useConversationStore.getState().setIsRightPanelShown(hasToggled);
  }, [conversationId, hasToggled]);
}

/** The form of an automation, which shows the agent beside it or has the page for itself. */
type SetupProps = {
  containerRef: RefObject<HTMLElement | null>;
  isAgentShown: boolean;
  onAgentShownChange: (isShown: boolean) => void;
};

type ConversationLayoutProps = {
  /** What can be opened beside the chat. None while the conversation is still being created. */
  panel?: ReactNode;
  /** What the conversation works on, for a peek at it. */
  overview?: ReactNode;
  transcriptExport?: TranscriptExport;
  /** Takes the panel's place where an automation is set up. */
  setup?: ComponentType<SetupProps>;
  children: ReactNode;
};

/** The body of a conversation's page. */
export function ConversationLayout({
  panel,
  overview,
  transcriptExport,
  setup: Setup,
  children,
}: ConversationLayoutProps) {
  usePanelChoice();
  const rowRef = useRef<HTMLDivElement>(null);
  const sidebar = useSidebarMobileNav();
  const isPhone = useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  const swipe = useSwipeRightGesture({ enabled: isPhone, onSwipe: sidebar.toggle });
  const isNarrow = useBreakpoint();
  const isSetup = useIsSetupConversation() && Setup !== undefined;
  // A narrow window has room for one of them, which says nothing about a wide one.
  const [agentShownIn, setAgentShownIn] = useState({ narrow: false, wide: true });
  const width = isNarrow ? "narrow" : "wide";
  const hasAgent = !isSetup || agentShownIn[width];
  return (
    <div
      ref={rowRef}
      data-testid="conversation"
      className={cn(
        "relative flex h-full min-h-0 overflow-x-clip",
        isSetup && hasAgent && "pt-12",
        !hasAgent && "low:overflow-y-auto flex-col",
      )}
    >
      <div
        {...swipe}
        // Without the agent only its composer stays.
        data-composer-only={!hasAgent || undefined}
        className={cn("group/chat flex min-w-0 flex-col", hasAgent && "flex-1")}
      >
        {!isSetup && (
          <ConversationHeader transcriptExport={transcriptExport}>
            {panel && <HeaderActions overview={overview} />}
          </ConversationHeader>
        )}
        <div className="min-h-0 flex-1">
          <MinimalComposerProvider enabled={isSetup} minimal={isSetup && (isNarrow || !hasAgent)}>
            {children}
          </MinimalComposerProvider>
        </div>
      </div>
      {isSetup && (
        <Setup
          containerRef={rowRef}
          isAgentShown={hasAgent}
          onAgentShownChange={(isShown) => setAgentShownIn({ ...agentShownIn, [width]: isShown })}
        />
      )}
      {panel && !isSetup && <SidePanel containerRef={rowRef}>{panel}</SidePanel>}
    </div>
  );
}
