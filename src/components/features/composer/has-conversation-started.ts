/**
 * One true sign is enough, so a conversation counts as started while its history loads.
 */
export const hasConversationStarted = (signs: {
  isLoadingHistory: boolean;
  hasUserEvents: boolean;
  hasPendingUserMessages: boolean;
  hasSubstantiveAgentActions: boolean;
  hasModelEntries: boolean;
}): boolean => Object.values(signs).some(Boolean);
