import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { I18nKey } from "#/i18n/declaration.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { changeCachedConversation, findCachedConversation } from "./cached-conversations.ts";

const MUTATION_KEY = ["change-conversation"];
const { lists, details, detailsOf } = CONVERSATION_QUERY_KEYS;

type ConversationChange<Change> = {
  send: (change: Change) => Promise<unknown>;
  /** What the page shows until the server has answered. */
  apply: (conversation: AppConversation, change: Change) => AppConversation;
  /** Takes that back when it has failed, but nothing that has changed since. */
  undo: (now: AppConversation, before: AppConversation, after: AppConversation) => AppConversation;
  /** What the user is told has failed, beside the server's reason. */
  failure?: I18nKey;
};

/** A change of a conversation that every list shows at once. */
export function useConversationChange<Change extends { conversationId: string }>({
  send,
  apply,
  undo,
  failure,
}: ConversationChange<Change>) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationKey: MUTATION_KEY,
    ...(failure && { meta: { failure } }),
    mutationFn: (change: Change) => send(change),
    async onMutate(change) {
      const { conversationId } = change;
      const stale = [lists, detailsOf(conversationId)];
      await Promise.all(stale.map((queryKey) => queryClient.cancelQueries({ queryKey })));
      const before = findCachedConversation(queryClient, conversationId);
      changeCachedConversation(queryClient, conversationId, (now) => apply(now, change));
      return before && { before, after: apply(before, change) };
    },
    onError(_error, { conversationId }, shown) {
      if (!shown) return;
      const { before, after } = shown;
      changeCachedConversation(queryClient, conversationId, (now) => undo(now, before, after));
    },
    onSettled() {
      // What is read before the last change has arrived would hide that one for a moment.
      if (queryClient.isMutating({ mutationKey: MUTATION_KEY }) > 1) return;
      for (const queryKey of [lists, details]) void queryClient.invalidateQueries({ queryKey });
    },
  });
}
