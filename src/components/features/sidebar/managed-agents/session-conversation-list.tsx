/*
 * Renders the conversations of the current session as sidebar links with a status, a title and an
 * age. The caller hands in the list, and an empty one renders nothing. Titles pass through the
 * resolver hook and paths through the backend selection hook, while the navigation's conversation
 * id decides which row is marked as open. The age counts from the last update, or from the
 * creation where there was none.
 */
import { useTranslation } from "react-i18next";
import { ConversationStatusIndicator } from "#/components/blocks/conversations/conversation-status-indicator.tsx";
import { ConversationTitleText } from "#/components/blocks/conversations/conversation-title-text.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useWithBackendSelectionParams } from "#/hooks/backends/use-with-backend-selection-params.ts";
import { useConversationTitleResolver } from "#/hooks/conversations/use-conversation-title-resolver.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { cn } from "#/utils/cn.ts";
import { hasOpenQuestion } from "#/utils/conversations/conversation-tags.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";

/** What the user has talked about in the session that he is in. */
export function DravSessionConversationList({
  conversations,
}: {
  /**
   * Shown in the order given. The ids become React keys, so none may occur twice.
   */
  conversations: AppConversation[];
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useNavigation();
  const withBackendSelectionParams = useWithBackendSelectionParams();
  const resolveTitle = useConversationTitleResolver();
  // Stands after the hooks, because React needs them called in the same order when the list goes
  // from empty to filled.
  if (conversations.length === 0) return null;
  return (
    <ul className="flex flex-col gap-0.5 ps-4">
      {conversations.map(({ id, title, execution_status, sandbox_status, tags, ...times }) => {
        // A strict comparison, so both ids must be written in the same form.
        const isOpen = id === conversationId;
        // With || an empty title gives way to the untitled label too, which ?? would let through.
        // The result is an object of props that is spread into ConversationTitleText.
        const name = resolveTitle(id, title || t(I18nKey.CONVERSATION$UNTITLED));
        return (
          <li key={id}>
            <NavigationLink
              to={withBackendSelectionParams(`/conversations/${encodePathSegment(id)}`)}
              isActive={isOpen}
              className={cn(
                "text-text-secondary focus-visible:outline-focus flex min-h-8 items-center gap-2 rounded-lg px-2 text-sm focus-visible:outline-2 focus-visible:-outline-offset-2 pointer-coarse:min-h-11",
                isOpen
                  ? "bg-surface-raised text-contrast"
                  : "hover:bg-interactive-hover-low hover:text-contrast",
              )}
            >
              <ConversationStatusIndicator
                executionStatus={execution_status}
                sandboxStatus={sandbox_status}
                isAsking={hasOpenQuestion(tags)}
              />
              <span className="flex min-w-0 flex-1">
                <span dir="auto" className="truncate">
                  <ConversationTitleText {...name} />
                </span>
              </span>
              <span className="text-muted shrink-0 text-[11px] tabular-nums">
                {formatTimeDelta(times.updated_at || times.created_at)}
              </span>
            </NavigationLink>
          </li>
        );
      })}
    </ul>
  );
}
