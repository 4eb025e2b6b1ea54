/*
 * Gathers the commands for the menus of the open conversation and the flags that say which entries
 * to show. The id, the record and the active backend come from hooks, and each render derives the
 * share link and the flags from them afresh. The one piece of state kept here is which dialog is
 * open. The id may be missing, so the commands that need it, or the record, check first and
 * otherwise do nothing.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useDownloadConversation } from "#/hooks/conversations/use-download-conversation.ts";
import { useSystemPrompt } from "#/hooks/conversations/use-system-prompt.ts";
import { useUpdateConversationPublicFlag } from "#/hooks/conversations/use-update-conversation-public-flag.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useSelectConversationTab } from "#/hooks/use-select-conversation-tab.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { buildAbsoluteAppUrl } from "#/utils/browser/base-path.ts";
import { copyToClipboard } from "#/utils/browser/copy-to-clipboard.ts";
import { displayErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import {
  isConversationLive,
  isLiveExecutionStatus,
} from "#/utils/conversations/execution-status.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import type { ConversationDialog } from "./conversation-dialogs.tsx";

/** What the menus of the open conversation do, and which of it makes sense now. */
export function useConversationContextMenuActions() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend } = useActiveBackend();
  const { conversationId } = useOptionalConversationId();
  const { data: record } = useConversationRecord();
  const { navigateToTab } = useSelectConversationTab();
  const { mutate: download } = useDownloadConversation();
  const { mutate: setPublic } = useUpdateConversationPublicFlag();
  // One value for all the dialogs, so opening another replaces the one before it; null means that
  // none is open.
  const [dialog, setDialog] = useState<ConversationDialog | null>(null);
  const hasSystemPrompt = useSystemPrompt() !== undefined;

  // A backend that offers accounts serves the shared page from its own host; otherwise the link
  // leads to the origin of this page. The id is encoded so that it stays a single path segment.
  const shareUrl = conversationId
    ? buildAbsoluteAppUrl(
        `/shared/conversations/${encodePathSegment(conversationId)}`,
        offers(backend, "accounts") ? backend.host : window.location.origin,
      )
    : "";

  // The result of copyToClipboard decides between the two toasts, so success is told only after
  // the copy has ended.
  async function handleCopyShareLink(): Promise<void> {
    if (await copyToClipboard(shareUrl)) displaySuccessToast(t(I18nKey.CONVERSATION$LINK_COPIED));
    else displayErrorToast(t(I18nKey.CHAT_INTERFACE$CHAT_MESSAGE_COPY_FAILED));
  }

  return {
    dialog,
    openDialog: setDialog,
    closeDialog: () => setDialog(null),
    handleDownloadConversation: () => conversationId && download(conversationId),
    handleDisplayCost: () => navigateToTab("usage"),
    // This takes the id from the record and not from the route, so nothing is sent before the
    // record has loaded.
    handleTogglePublic: (isPublic: boolean) =>
      record && setPublic({ conversationId: record.id, isPublic }),
    shareUrl,
    handleCopyShareLink,
    shouldShowStop: isConversationLive(record?.execution_status, record?.sandbox_status),
    shouldShowAgentTools: Boolean(conversationId) && hasSystemPrompt,
    shouldShowSkills: Boolean(conversationId),
    shouldShowPlugins: Boolean(
      conversationId && getStoredConversationMetadata(conversationId)?.plugins?.length,
    ),
    shouldShowHooks: Boolean(conversationId) && isLiveExecutionStatus(record?.execution_status),
  };
}
