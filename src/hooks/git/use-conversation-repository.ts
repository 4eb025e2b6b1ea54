import { useGitProviderHost } from "./use-git-provider-host.ts";
import { useLocalGitInfo } from "./use-local-git-info.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationStartTask } from "#/hooks/conversations/use-conversation-start-task.ts";

/** What the user has chosen for a conversation that this page has started. */
function useLaunchedRepository() {
  const { conversationId } = useOptionalConversationId();
  const launch = useConversationLaunchStore(({ launches }) =>
    Object.values(launches).find(
      (one) => one && [one.targetId, one.conversationId].includes(conversationId ?? ""),
    ),
  );
  const { name, gitProvider, branch } = launch?.request.repository ?? {};
  return { selectedRepository: name, gitProvider, selectedBranch: branch };
}

/** On what the open conversation works: as was chosen for it, or as its folder tells. */
export function useConversationRepository() {
  const { data: record } = useConversationRecord();
  const { isTask, task, repositoryInfo } = useConversationStartTask();
  const launched = useLaunchedRepository();
  // The start's answers come one after the other, and in between nobody knows better than the user.
  const isKnown = Boolean(isTask ? task : record);
  const asked = isKnown ? repositoryInfo : launched;
  const found = useLocalGitInfo();
  const repository =
    record?.selected_repository || asked.selectedRepository || found?.repository || null;
  const provider = record?.git_provider || asked.gitProvider || found?.provider || null;
  const branch = record?.selected_branch || asked.selectedBranch || found?.branch || null;
  const isFound = found?.repository === repository && found?.provider === provider;
  const { host, isResolved } = useGitProviderHost(provider, isFound ? found?.host : null);
  return { repository, provider, branch, host, isHostResolved: isResolved, isKnown };
}
