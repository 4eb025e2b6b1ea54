import type { ConversationRuntime } from "#/api/conversation-service/conversation-runtime.ts";

/** Without a conversation the profile is the one of the next conversation. */
export function useSwitchLlmProfileAction(): {
  switchAndLog: (
    conversationId: string | null,
    profileName: string,
    runtime?: ConversationRuntime,
  ) => void;
  isPending: boolean;
} {
  return { switchAndLog: () => undefined, isPending: false };
}
