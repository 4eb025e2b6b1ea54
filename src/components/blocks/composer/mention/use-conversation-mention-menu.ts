/*
 * Supplies the caret menu with conversations whose titles contain the word being typed. `findWord`
 * spots the word and switches the query on, `listItems` filters the fetched page and `toText`
 * makes the text for the chosen one. The query's key holds no typed text, so further letters only
 * filter what is there.
 */
import { useQuery } from "@tanstack/react-query";
import { type RefObject, useState } from "react";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { CONVERSATION_MENTIONS_FEATURE } from "#/constants/conversation-mentions.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useIsExperimentalFeatureOn } from "#/hooks/settings/use-experimental-features.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { formatConversationMention } from "#/utils/conversations/format-conversation-mention.ts";
import { useCaretMenu } from "../caret-menu/use-caret-menu.ts";

/**
 * Matches are sought among this many conversations at most; one beyond them isn't offered.
 */
const SEARCH_LIMIT = 100;
const MAX_ITEMS = 8;

function findMentionWord(text: string) {
  // The "#" has to begin the text or follow white space. "see #fix" gives the query "fix" and the
  // start 8 - 3 - 1 = 4, where the "#" is; "a#fix" gives null. A lone "#" gives an empty query,
  // which fits each title.
  const [, query] = /(?:^|\s)#(\S*)$/.exec(text) ?? [];
  if (query === undefined) return null;
  return { kind: "mention" as const, query, start: text.length - query.length - 1 };
}

/**
 * Makes ids comparable that differ in dashes or case: "AB-12" and "ab12" both become "ab12".
 */
const toPlainId = (id: string | null) => id?.replaceAll("-", "").toLowerCase();

function findMentioned(
  conversations: readonly AppConversation[],
  query: string,
  openId: string | null,
): AppConversation[] {
  const wanted = query.toLowerCase();
  // The limit comes last, so that conversations filtered out don't use up places. One without a
  // title only fits an empty query.
  return conversations
    .filter(({ broken_reason }) => !broken_reason)
    .filter(({ id }) => toPlainId(id) !== toPlainId(openId))
    .filter(({ title }) => (title ?? "").toLowerCase().includes(wanted))
    .slice(0, MAX_ITEMS);
}

/** Offers the user's other conversations for a word that begins with "#". */
export function useConversationMentionMenu(inputRef: RefObject<HTMLTextAreaElement | null>) {
  const active = useActiveBackend();
  const { conversationId } = useOptionalConversationId();
  const isOn = useIsExperimentalFeatureOn(CONVERSATION_MENTIONS_FEATURE);
  const [isWanted, setIsWanted] = useState(false);
  const { data: page } = useQuery({
    queryKey: ["conversation-mention-picker", active.backend.id, active.orgId],
    queryFn: () =>
      connect(active, AgentServerConversationService).searchConversations(SEARCH_LIMIT),
    enabled: isOn && isWanted,
    staleTime: 15_000,
  });
  return useCaretMenu({
    inputRef,
    findWord(text) {
      const word = isOn ? findMentionWord(text) : null;
      setIsWanted(word !== null);
      return word;
    },
    listItems: ({ query }) => findMentioned(page?.items ?? [], query, conversationId),
    toText: ({ id, title }) => formatConversationMention(title ?? "", id),
  });
}
