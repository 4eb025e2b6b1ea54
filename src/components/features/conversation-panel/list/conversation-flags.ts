import type { AppConversation } from "#/types/app-conversation.ts";
import {
  ARCHIVED_TAG,
  hasConversationTagFlag,
} from "#/utils/conversations/conversation-tag-flags.ts";
import { isSandboxMissing } from "#/utils/conversations/sandbox-status.ts";

/** By the user, who can take it back. */
export const isExplicitlyArchived = ({ tags }: AppConversation): boolean =>
  hasConversationTagFlag(tags, ARCHIVED_TAG);

/** A conversation without a sandbox can only be read, too. */
export const isArchived = (conversation: AppConversation): boolean =>
  isExplicitlyArchived(conversation) || isSandboxMissing(conversation.sandbox_status);
