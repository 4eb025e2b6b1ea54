import { useNavigation } from "#/hooks/page/navigation-context.ts";

/** The conversation that the address shows. Also that of a start: "task-…" or "launch-…". */
export function useOptionalConversationId(): { conversationId: string | null } {
  const { conversationId } = useNavigation();
  return { conversationId };
}

export function useConversationId(): { conversationId: string } {
  const { conversationId } = useOptionalConversationId();
  if (!conversationId) {
    throw new Error(
      "useConversationId must be used within a route that has a conversationId parameter",
    );
  }
  return { conversationId };
}
