export type ConversationStatusIndicatorProps = {
  /** As the server sent it; null or missing when it isn't known. */
  executionStatus?: string | null;
  sandboxStatus?: string | null;
  isStarting?: boolean;
  isArchived?: boolean;
};

export function ConversationStatusIndicator(_props: ConversationStatusIndicatorProps) {
  return null;
}
