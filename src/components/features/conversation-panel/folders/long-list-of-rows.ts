import type { AppConversation } from "#/types/app-conversation.ts";

/** Of a row without details, in pixels. */
export const ESTIMATED_ROW_HEIGHT = 36;

export const getConversationId = ({ id }: AppConversation) => id;
