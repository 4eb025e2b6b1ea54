import { createContext, type ReactNode, use, useRef } from "react";
import { type ChatScroll, useScrollToBottom } from "./use-scroll-to-bottom.ts";

const ChatScrollContext = createContext<ChatScroll | null>(null);

/** Without a value it keeps a scroll state of its own. */
export function ScrollProvider({ value, children }: { value?: ChatScroll; children: ReactNode }) {
  const own = useScrollToBottom(useRef(null));
  return <ChatScrollContext value={value ?? own}>{children}</ChatScrollContext>;
}

export const useOptionalScrollContext = (): ChatScroll | null => use(ChatScrollContext);

export function useScrollContext(): ChatScroll {
  const scroll = useOptionalScrollContext();
  if (!scroll) throw new Error("useScrollContext must be used within a ScrollProvider");
  return scroll;
}
