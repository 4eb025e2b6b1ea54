/*
 * Builds a lookup from a conversation's id to the name shown for it, with a shortened id as the
 * last resort.
 */
import { compactId, type ProjectConversations } from "@velquin/agent-server-client";
import { useCallback, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { shortenId } from "#/utils/data/shorten-id.ts";

/** Returns what the user knows a conversation of the project by. */
export function useMemberName(members: ProjectConversations | undefined) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ids go through compactId both here and at the lookup, so two spellings that it makes equal
  // still meet. Without members, the map is empty.
  const titles = useMemo(
    () =>
      new Map(
        members?.conversations.map(({ conversation_id, title }) => [
          compactId(conversation_id),
          title,
        ]),
      ),
    [members],
  );
  const coordinatorId = members?.coordinator && compactId(members.coordinator.conversation_id);
  return useCallback(
    (conversationId: string): string => {
      const id = compactId(conversationId);
      if (id === coordinatorId) return t(I18nKey.PROJECTS$COORDINATOR);
      // An empty title counts as none, and so does a conversation that isn't in the list.
      return titles.get(id) || shortenId(id);
    },
    [titles, coordinatorId, t],
  );
}
