import { useIsMutating } from "@tanstack/react-query";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { CREATE_CONVERSATION_MUTATION_KEY } from "#/hooks/launch/use-create-conversation.ts";

/** Also while the page is on its way to the new conversation. */
export function useIsCreatingConversation(): boolean {
  const creations = useIsMutating({ mutationKey: CREATE_CONVERSATION_MUTATION_KEY });
  return useNavigation().isNavigating || creations > 0;
}
