/*
 * Looks every ten seconds for a git repository in the conversation's working folder. It does so
 * only if the backend offers host folders, the runtime is ready, and the record has a folder but
 * lacks some of the git details. The record's id and the folder are in the query key, so another
 * conversation doesn't show this one's result.
 */
import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { type LocalGitInfo, LocalGitService } from "#/api/git/local-git-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { useIsRuntimeReady } from "#/hooks/use-is-runtime-ready.ts";
import { getGitQueryScope } from "./git-query-scope.ts";

const INTERVAL_MS = 10_000;

/**
 * The repository in the open conversation's folder, for what its record doesn't name. It is looked for
 * again and again: the agent may clone one, or change the branch.
 */
export function useLocalGitInfo(): LocalGitInfo | undefined {
  const active = useActiveBackend();
  const isRuntimeReady = useIsRuntimeReady();
  const { data: record } = useConversationRecord();
  const workingDir = record?.workspace?.working_dir ?? "";
  // All three are needed: a record with a repository and a provider but no branch still has its
  // folder looked at.
  const isKnown = record?.selected_repository && record.git_provider && record.selected_branch;
  const { conversation_url: conversationUrl, session_api_key: sessionApiKey } = record ?? {};
  const { data } = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["local-git-info", record?.id, workingDir, ...getGitQueryScope(active)],
    queryFn: () =>
      connect(active, LocalGitService).detectLocalGitInfo(workingDir, {
        conversationUrl,
        sessionApiKey,
      }),
    enabled:
      offers(active.backend, "hostFolders") && isRuntimeReady && workingDir !== "" && !isKnown,
    refetchInterval: INTERVAL_MS,
    staleTime: INTERVAL_MS,
  });
  // Undefined until a detection has succeeded. Once the record names everything the polling ends,
  // but what was last found under this key is still returned.
  return data;
}
