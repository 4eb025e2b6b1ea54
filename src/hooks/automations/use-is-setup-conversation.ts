import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { isAutomationSetupHandedOff } from "#/stores/automation-setup-handoffs.ts";
import { isAutomationSetupConversation } from "#/utils/automations/automation-setup-tags.ts";

/** Whether an automation is set up in the open conversation. */
export function useIsSetupConversation(): boolean {
  const { conversationId } = useOptionalConversationId();
  const { data: record } = useConversationRecord();
  return (
    isAutomationSetupConversation(record?.tags) ||
    // Known before the record is.
    (conversationId !== null && isAutomationSetupHandedOff(conversationId))
  );
}
