import { useActiveAgentKind } from "#/hooks/agent-profiles/use-active-agent-kind.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";

/** Whether an external agent runs the open conversation, or will run the next one. */
export function useAcpContext() {
  const { data: record } = useConversationRecord();
  const activeKind = useActiveAgentKind();
  const isAcpConversation = record?.agent_kind === "acp";
  const isHomeAcp = !record && activeKind === "acp";
  return { isAcpConversation, isHomeAcp, isAcpContext: isAcpConversation || isHomeAcp };
}
