import { useQuery } from "@tanstack/react-query";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { getStartTaskId } from "./start-task-id.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { shouldRetryTransientError } from "#/query-client-config.ts";
import type { AppConversationStartTask } from "#/types/app-conversation.ts";
import { isTransitionalStatus } from "#/utils/conversations/execution-status.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";

const FIRST_POLL_INTERVAL_MS = 500;
const LATER_POLL_INTERVAL_MS = 3000;
/** A warm sandbox is there within seconds; a cold one takes minutes. */
const FREQUENT_POLLS_MS = 10_000;

type StartTaskQuery = { state: { status: string; data?: AppConversationStartTask | null } };

const pollingSince = new WeakMap<StartTaskQuery, number>();

/** Ends with the task, and with a failure that was worth no further attempt. */
export function getPollInterval(query: StartTaskQuery, now = Date.now()): number | false {
  const { status, data } = query.state;
  if (status === "error" || !isTransitionalStatus(data?.status)) return false;
  const since = pollingSince.get(query) ?? now;
  pollingSince.set(query, since);
  return now - since < FREQUENT_POLLS_MS ? FIRST_POLL_INTERVAL_MS : LATER_POLL_INTERVAL_MS;
}

/** Follows the task that prepares the open conversation, when that is still one. */
export function useConversationStartTask() {
  const { conversationId } = useOptionalConversationId();
  const taskId = getStartTaskId(conversationId);
  const query = useQuery({
    queryKey: CONVERSATION_QUERY_KEYS.startTask(taskId),
    queryFn: () => (taskId ? AgentServerConversationService.getStartTask(taskId) : null),
    enabled: taskId !== null,
    refetchInterval: getPollInterval,
    // Whoever looks elsewhere meanwhile wants to find the agent at work.
    refetchIntervalInBackground: true,
    retry: shouldRetryTransientError,
    meta: { disableToast: true },
  });
  const task = query.data;
  return {
    isTask: taskId !== null,
    taskId,
    /** Null while the route shows a task. */
    conversationId: taskId === null ? (conversationId ?? null) : null,
    task,
    taskStatus: task?.status,
    taskDetail: task?.detail,
    taskError: query.error,
    isLoadingTask: query.isLoading,
    repositoryInfo: {
      selectedRepository: task?.request.selected_repository,
      selectedBranch: task?.request.selected_branch,
      gitProvider: task?.request.git_provider,
    },
  };
}
