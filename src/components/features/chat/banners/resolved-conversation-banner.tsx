/*
 * Tells that a conversation of a project is resolved and lets the user reopen it. Reopening goes
 * to the server first, then takes the tags out of the cached conversation, and finally has the
 * queries fetched again. A user message that arrives while the banner is mounted also triggers
 * that fetch, because the server may have reopened the conversation by then.
 */
import { useQueryClient } from "@tanstack/react-query";
import { CircleCheck } from "lucide-react";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { focusMessageBox } from "#/components/blocks/composer/text-box.ts";
import {
  changeCachedConversation,
  invalidateConversationQueries,
} from "#/hooks/conversations/cached-conversations.ts";
import { useProjectChange } from "#/hooks/projects/use-project-change.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useEventStore } from "#/stores/event-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import {
  getAutoResolvedLabel,
  getResolvedTagValue,
  parseResolveNote,
  RESOLVE_NOTE_TAG,
  RESOLVED_TAG,
} from "#/utils/conversations/conversation-tag-flags.ts";
import { isUserMessageEvent } from "#/utils/conversations/event-guards.ts";
import { bannerActionClassName, ChatBanner } from "./chat-banner.tsx";

/** A new message reopens the conversation, which only the server notices. */
function useRefreshAfterMessage(conversationId: string): void {
  const queryClient = useQueryClient();
  // Selects only the id, so other events that arrive don't render the banner again.
  const latestId = useEventStore(({ events }) => events.findLast(isUserMessageEvent)?.id);
  // Starts with the message that is already there, so mounting the banner doesn't cause a fetch;
  // only a different id does.
  const seenId = useRef(latestId);
  useEffect(() => {
    if (seenId.current === latestId) return;
    seenId.current = latestId;
    void invalidateConversationQueries(queryClient, conversationId);
  }, [queryClient, conversationId, latestId]);
}

/** Nothing is left to do in a conversation of a project, until someone writes to it. */
export function ResolvedConversationBanner({
  conversation: { id, tags },
  projectId,
}: {
  conversation: AppConversation;
  projectId: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const { mutate: reopen, isPending } = useProjectChange(
    async (service) => {
      // Awaited before the cache is touched, so a refusal leaves the tags as they were.
      await service.setConversationResolved(projectId, id, false);
      changeCachedConversation(queryClient, id, (conversation) => {
        // Takes out both tags and keeps the others in a new object, so the cached one isn't
        // changed in place. A conversation without tags ends up with an empty object.
        const {
          [RESOLVED_TAG]: _resolved,
          [RESOLVE_NOTE_TAG]: _note,
          ...rest
        } = conversation.tags ?? {};
        return { ...conversation, tags: rest };
      });
      focusMessageBox();
      // Not awaited, so the change counts as done, and the button is released, without waiting for
      // the fetch.
      void invalidateConversationQueries(queryClient, id);
    },
    { failure: I18nKey.CHAT_INTERFACE$RESOLVED_REOPEN_FAILED },
  );
  useRefreshAfterMessage(id);

  // The note is only read when the tag's value is "auto". Otherwise this is false, `reason` is
  // false too, and the text goes without a reason.
  const note = getResolvedTagValue(tags) === "auto" && parseResolveNote(tags?.[RESOLVE_NOTE_TAG]);
  const reason = note && getAutoResolvedLabel(note);
  return (
    <ChatBanner
      role="status"
      testId="resolved-conversation-banner"
      icon={<CircleCheck aria-hidden size={16} />}
      actions={
        <button
          type="button"
          disabled={isPending}
          onClick={() => reopen(undefined)}
          className={bannerActionClassName}
        >
          {t(I18nKey.CHAT_INTERFACE$RESOLVED_REOPEN)}
        </button>
      }
    >
      {t(I18nKey.CHAT_INTERFACE$RESOLVED_TITLE)}{" "}
      <span className="text-muted">
        {reason && `${t(reason.key, reason.params)} `}
        {t(I18nKey.CHAT_INTERFACE$RESOLVED_DESCRIPTION)}
      </span>
    </ChatBanner>
  );
}
