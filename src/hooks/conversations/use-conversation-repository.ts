import { useGitProviderHost } from "#/hooks/git/use-git-provider-host.ts";
import { useLocalGitInfo } from "#/hooks/git/use-local-git-info.ts";
import { useConversationRecord } from "./use-conversation-record.ts";
import { useConversationStartTask } from "./use-conversation-start-task.ts";

/** On what the open conversation works: as was chosen for it, or as its folder tells. */
export function useConversationRepository() {
  const { data: record } = useConversationRecord();
  const { repositoryInfo: asked } = useConversationStartTask();
  const found = useLocalGitInfo();
  const repository =
    record?.selected_repository || asked.selectedRepository || found?.repository || null;
  const provider = record?.git_provider || asked.gitProvider || found?.provider || null;
  const branch = record?.selected_branch || asked.selectedBranch || found?.branch || null;
  const isFound = found?.repository === repository && found?.provider === provider;
  const { host, isResolved } = useGitProviderHost(provider, isFound ? found?.host : null);
  return { repository, provider, branch, host, isHostResolved: isResolved };
}
