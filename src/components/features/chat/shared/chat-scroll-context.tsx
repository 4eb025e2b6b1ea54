/*
 * Passes the chat's scroll state to the components below ScrollProvider, with one hook that
 * returns null where there is no provider and one that throws.
 */
import { createContext, use } from "react";
import type { ChatScroll } from "./use-scroll-to-bottom.ts";

const ChatScrollContext = createContext<ChatScroll | null>(null);

export const ScrollProvider = ChatScrollContext.Provider;

/** Null where the messages stand without a chat around them. */
export const useOptionalScrollContext = (): ChatScroll | null => use(ChatScrollContext);

export function useScrollContext(): ChatScroll {
  const scroll = useOptionalScrollContext();
  if (!scroll) throw new Error("useScrollContext must be used within a ScrollProvider");
  return scroll;
}
