/*
 * Reads the status and the models of an OpenAI subscription, and logs in and out of it by device
 * code. A login is started first, and the code from its challenge is then given to the poll. A
 * poll or logout that succeeds invalidates the status, while the list of models is left as it is.
 * Requests go to the backend of the render.
 */
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { LLMSubscriptionService } from "#/api/llm-subscription-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { LLM_SUBSCRIPTION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/**
 * The override has to follow the spread, or a value among the quiet options would win.
 */
const QUERY_OPTIONS = { ...QUIET_QUERY_OPTIONS, refetchOnWindowFocus: false };

export function useOpenAISubscriptionStatus({ enabled = true } = {}) {
  const active = useActiveBackend();
  return useQuery({
    ...QUERY_OPTIONS,
    queryKey: [...LLM_SUBSCRIPTION_QUERY_KEYS.openaiStatus, active.backend.id, active.orgId],
    queryFn: () => connect(active, LLMSubscriptionService).getOpenAIStatus(),
    enabled,
  });
}

/** The models that the subscription may use. */
export function useOpenAISubscriptionModels({ enabled = true } = {}) {
  const active = useActiveBackend();
  return useQuery({
    ...QUERY_OPTIONS,
    queryKey: [...LLM_SUBSCRIPTION_QUERY_KEYS.openaiModels, active.backend.id, active.orgId],
    queryFn: () => connect(active, LLMSubscriptionService).getOpenAIModels(),
    enabled,
  });
}

/**
 * The key is only a prefix, so the status of every backend and organisation is invalidated.
 * Nothing waits for the new read: the mutation settles at once.
 */
function useRefreshStatus() {
  const queryClient = useQueryClient();
  return () => {
    void queryClient.invalidateQueries({ queryKey: LLM_SUBSCRIPTION_QUERY_KEYS.openaiStatus });
  };
}

/** The challenge that it gives holds on the backend of the render that began it. */
export function useStartOpenAISubscriptionLogin() {
  const active = useActiveBackend();
  return useMutation({
    mutationFn: () => connect(active, LLMSubscriptionService).startOpenAIDeviceLogin(),
  });
}

/** Takes the challenge's device code. */
export function usePollOpenAISubscriptionLogin() {
  const active = useActiveBackend();
  // Each call asks once; repeating it is up to the caller. The status is refreshed after any poll
  // that resolves, whatever its answer says.
  return useMutation({
    mutationFn: (deviceCode: string) =>
      connect(active, LLMSubscriptionService).pollOpenAIDeviceLogin(deviceCode),
    onSuccess: useRefreshStatus(),
  });
}

export function useLogoutOpenAISubscription() {
  const active = useActiveBackend();
  return useMutation({
    mutationFn: () => connect(active, LLMSubscriptionService).logoutOpenAI(),
    onSuccess: useRefreshStatus(),
  });
}
