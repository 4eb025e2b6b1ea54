import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ConversationServer } from "#/api/workspace-files/agent-server-runtime-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useIsRuntimeReady } from "#/hooks/use-is-runtime-ready.ts";
import { resolveWorkspaceDir } from "#/utils/conversations/resolve-workspace-dir.ts";

/** Where the files of the open conversation are. */
export function useWorkspacePlace() {
  const active = useActiveBackend();
  const { data: record } = useConversationRecord();
  const isRuntimeReady = useIsRuntimeReady({ allowAgentError: true });
  const isLocal = offers(active.backend, "hostFolders");
  const workingDir = record?.workspace?.working_dir?.trim() ?? "";
  const conversation: ConversationServer & { conversationId: string } = {
    conversationId: record?.id ?? "",
    conversationUrl: record?.conversation_url,
    sessionApiKey: record?.session_api_key,
  };
  return {
    active,
    /** The folder belongs to the user's own machine, and its agent server serves the files. */
    isLocal,
    conversation,
    directory: isLocal
      ? workingDir
      : resolveWorkspaceDir(record?.selected_repository, workingDir).replace(/^\/?/, "/"),
    isReady: isRuntimeReady && Boolean(record?.id),
  };
}
