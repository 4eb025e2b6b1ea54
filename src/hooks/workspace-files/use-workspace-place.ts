import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useIsRuntimeReady } from "#/hooks/use-is-runtime-ready.ts";
import { resolveWorkspaceDir } from "#/utils/conversations/resolve-workspace-dir.ts";

export type WorkspacePlace = ReturnType<typeof useWorkspacePlace>;

/** Where the files of the open conversation are. */
export function useWorkspacePlace() {
  const active = useActiveBackend();
  const { data: record } = useConversationRecord();
  const isRuntimeReady = useIsRuntimeReady();
  const isLocal = offers(active.backend, "hostFolders");
  const workingDir = record?.workspace?.working_dir?.trim() ?? "";
  const conversationId = record?.id ?? "";
  const conversationUrl = record?.conversation_url;
  const sessionApiKey = record?.session_api_key;
  return {
    active,
    /** The folder belongs to the user's own machine, and its agent server serves the files. */
    isLocal,
    conversation: { conversationId, conversationUrl, sessionApiKey },
    /** Belongs to the key of every answer. */
    scope: [conversationId, conversationUrl, sessionApiKey],
    directory: isLocal
      ? workingDir
      : resolveWorkspaceDir(record?.selected_repository, workingDir).replace(/^\/?/, "/"),
    isReady: isRuntimeReady && Boolean(record?.id),
  };
}
