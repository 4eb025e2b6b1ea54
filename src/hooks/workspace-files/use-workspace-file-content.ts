/*
 * Loads one workspace file. On a local backend a session query first yields the base address, and
 * the content query waits for it; otherwise the file is read from the cloud. The content's key
 * starts with the fileContents prefix, which useWorkspaceQueryRefresh invalidates after edits and
 * commands.
 */
import { useQuery } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { AgentServerRuntimeService } from "#/api/workspace-files/agent-server-runtime-service.ts";
import {
  readCloudFile,
  readServedFile,
  type WorkspaceFileContent,
} from "#/api/workspace-files/workspace-file-content.ts";
import { WORKSPACE_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { useFileRevisionStore } from "#/stores/file-revision-store.ts";
import { useWorkspacePlace, type WorkspacePlace } from "./use-workspace-place.ts";

/** The address below which the agent server serves the conversation's files to this browser. */
function useWorkspaceSession({ active, isLocal, conversation, scope, isReady }: WorkspacePlace) {
  const start = () =>
    connect(active, AgentServerRuntimeService).startWorkspaceSession(conversation);
  // Never stale and never collected, so the files of one conversation share a session.
  const { data, isLoading } = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["workspace-session", ...scope],
    queryFn: start,
    enabled: isLocal && isReady,
    staleTime: Infinity,
    gcTime: Infinity,
  });
  return { baseUrl: data, isLoading, start };
}

/** What a file holds, in step with what the agent does to it. */
export function useWorkspaceFileContent(path: string) {
  const place = useWorkspacePlace();
  const { isLocal, scope, directory, isReady } = place;
  const { conversationId } = place.conversation;
  const session = useWorkspaceSession(place);
  const { baseUrl } = session;
  const query = useQuery<WorkspaceFileContent>({
    ...QUIET_QUERY_OPTIONS,
    queryKey: [...WORKSPACE_QUERY_KEYS.fileContents, ...scope, baseUrl, directory, path],
    queryFn() {
      // Read when the query runs, not when the hook renders. The refresh raises the count before
      // it invalidates, so a read after an edit carries the new number.
      const revision = useFileRevisionStore.getState().count;
      if (baseUrl) return readServedFile({ baseUrl, path, revision }, session.start);
      // In "/work", "src/a.ts" becomes "/work/src/a.ts"; an absolute path stays.
      const cloudPath = path.startsWith("/") ? path : `${directory}/${path}`;
      return readCloudFile(conversationId, cloudPath, path);
    },
    enabled: isReady && (!isLocal || baseUrl !== undefined),
    staleTime: 5000,
    // Whoever comes back to a file sees it at once, as it was.
    gcTime: 5 * 60_000,
  });
  // A query that isn't enabled doesn't count as loading, so the wait for the session is added.
  return { ...query, isLoading: query.isLoading || session.isLoading };
}
