/*
 * Turns interrupting and resuming a conversation into mutations of one common shape. Reads of the
 * lists that are under way are cancelled before the command goes out. Once it has settled, the
 * details of the conversation, the lists and the extra keys of the command are marked stale.
 */
import { type QueryKey, useMutation, useQueryClient } from "@tanstack/react-query";
import { interruptConversationById } from "#/api/conversation-service/control-conversation.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { resumeConversation } from "./resume-conversation.ts";

function useConversationCommand(
  command: (conversationId: string) => Promise<unknown>,
  alsoStale: QueryKey[] = [],
) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: ({ conversationId }: { conversationId: string }) => command(conversationId),
    // An answer that was on its way would show the status from before the command.
    onMutate: () => queryClient.cancelQueries({ queryKey: CONVERSATION_QUERY_KEYS.lists }),
    // Runs after a failure as well. The mutation stays pending until the promise returned here
    // resolves, so the queries on screen have been read again by then.
    onSettled: (_answer, _error, { conversationId }) =>
      Promise.all(
        [
          CONVERSATION_QUERY_KEYS.detailsOf(conversationId),
          CONVERSATION_QUERY_KEYS.lists,
          ["v1-batch-get-app-conversations"],
          ...alsoStale,
        ].map((queryKey) => queryClient.invalidateQueries({ queryKey })),
      ),
  });
}

export const useInterruptConversation = () => useConversationCommand(interruptConversationById);

export const useResumeConversation = () =>
  useConversationCommand(resumeConversation, [CONVERSATION_QUERY_KEYS.editorAddress]);
