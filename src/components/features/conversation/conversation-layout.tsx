import { type ReactNode, useEffect } from "react";
import { useTranslation } from "react-i18next";
import { SidebarMobileMenuToggle } from "#/components/blocks/navigation/sidebar-mobile-menu-toggle.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";

function ConversationHeader() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useConversationId();
  const { data: record, isLoading } = useConversationRecord();
  const hasJustStarted = useConversationLaunchStore(({ launches }) =>
    Object.values(launches).some((launch) => launch?.targetId === conversationId),
  );
  const isUnknown = isLoading && !hasJustStarted;
  const title = record?.title?.trim() || (isUnknown ? "" : t(I18nKey.SIDEBAR$NEW_CHAT));
  return (
    <header className="border-border-subtle flex h-12 shrink-0 items-center gap-1 border-b px-2 md:h-11 md:px-4">
      <SidebarMobileMenuToggle />
      <h1 title={title} className="truncate text-sm font-medium">
        <bdi>{title}</bdi>
      </h1>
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

/** The body of a conversation's page, also while the conversation is still being created. */
export function ConversationLayout({ children }: { children: ReactNode }) {
  usePanelChoice();
  return (
    <div data-testid="conversation" className="flex h-full min-h-0 flex-col">
      <ConversationHeader />
      <div className="min-h-0 flex-1">{children}</div>
    </div>
  );
}
