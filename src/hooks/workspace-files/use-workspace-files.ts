/*
 * Lists the files in the open conversation's folder, through the agent server on a local backend
 * and through the cloud otherwise. The query waits for the runtime, a known folder and the listing
 * options, so that no list is fetched with options about to change. Its key starts with the files
 * prefix, which useWorkspaceQueryRefresh invalidates.
 */
import { useQuery } from "@tanstack/react-query";
import { listCloudConversationFiles } from "#/api/cloud/conversation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerRuntimeService } from "#/api/workspace-files/agent-server-runtime-service.ts";
import { type FileList, parseFileList } from "#/api/workspace-files/file-list-command.ts";
import { WORKSPACE_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { useFileDiscoverySettings } from "./use-file-discovery-settings.ts";
import { useWorkspacePlace } from "./use-workspace-place.ts";

const CLOUD_FILE_LIMIT = 2000;

async function listCloudFiles(conversationId: string, directory: string): Promise<FileList> {
  // The parser takes one text with a path on each line, so the array is joined first.
  const files = await listCloudConversationFiles(conversationId, directory);
  // Nobody can have a cloud list more than these.
  return { ...parseFileList(files.join("\n"), CLOUD_FILE_LIMIT), isTruncated: false };
}

/** The files in the folder of the open conversation. */
export function useWorkspaceFiles() {
  const { active, isLocal, conversation, scope, directory, isReady } = useWorkspacePlace();
  const { options, isLoading: isLoadingOptions } = useFileDiscoverySettings(directory);
  const { conversationId } = conversation;
  // The placeholder compares the key's second element with the conversation id, so it relies on a
  // files prefix of one element and on the id coming first in scope. Another conversation's list
  // is not kept.
  const { data, isLoading, error } = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: [...WORKSPACE_QUERY_KEYS.files, ...scope, directory, options],
    // Only the agent server receives the listing options.
    queryFn: () =>
      isLocal
        ? connect(active, AgentServerRuntimeService).listFiles(conversation, directory, options)
        : listCloudFiles(conversationId, directory),
    enabled: isReady && directory !== "" && !isLoadingOptions,
    staleTime: 30_000,
    gcTime: 5 * 60_000,
    // Other options are another key. The list stays on the screen until theirs has come.
    placeholderData: (last, lastQuery) =>
      lastQuery?.queryKey[1] === conversationId ? last : undefined,
  });
  return {
    /** Absent while nobody knows them. */
    data: data?.paths,
    isReady,
    isLoading: isLoading || isLoadingOptions,
    error,
    isTruncated: data?.isTruncated ?? false,
    workingDir: directory,
  };
}
