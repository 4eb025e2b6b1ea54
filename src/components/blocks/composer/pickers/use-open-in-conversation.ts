import { useState } from "react";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";

/** Whether something is open that closes when the user goes to another conversation, which it isn't about. */
export function useOpenInConversation(): [boolean, (isOpen: boolean) => void] {
  const { conversationId } = useOptionalConversationId();
  const [isOpen, setIsOpen] = useState(false);
  const [openedIn, setOpenedIn] = useState(conversationId);
  if (openedIn !== conversationId) {
    setOpenedIn(conversationId);
    setIsOpen(false);
  }
  return [isOpen, setIsOpen];
}
