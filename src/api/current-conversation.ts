import type { AppConversation } from "#/types/app-conversation.ts";

let current: AppConversation | null = null;

/** The open conversation's record, for code that runs outside of what is rendered. */
export const CurrentConversation = {
  setCurrentConversation(record: AppConversation | null): void {
    current = record;
  },
  getCurrentConversation: (): AppConversation | null => current,
};
