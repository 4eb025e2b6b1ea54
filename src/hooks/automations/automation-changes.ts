/*
 * Offers the mutations that change automations on the active backend. Each goes through
 * useAutomationChange, which connects the service, runs the change, calls onSuccess if it worked,
 * and finally invalidates the queries named in `stale`. The hooks differ in their request, in
 * their stale keys and in whether the caller reports failures himself. Some also send a tracking
 * event, after success only.
 */
import { type QueryKey, useMutation, useQueryClient } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect, type Connected } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  AUTOMATION_DETAIL_QUERY_KEY,
  AUTOMATION_DRAFTS_QUERY_KEY,
  AUTOMATION_RUNS_QUERY_KEY,
  AUTOMATION_TAGS_QUERY_KEY,
  AUTOMATIONS_QUERY_KEY,
  CONVERSATION_QUERY_KEYS,
  FACTORIES_QUERY_KEY,
} from "#/hooks/query-keys.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import type { AutomationImportSpec, PluginSpecRequest, RunAsChange } from "#/types/automation.ts";

/**
 * Variables is what the caller passes to mutate; the same value reaches the change, `stale` and
 * onSuccess.
 */
type ChangeOptions<Variables> = {
  /** The queries that tell of it. */
  stale: readonly QueryKey[] | ((variables: Variables) => readonly QueryKey[]);
  /** The caller tells the user of a failure himself. */
  isQuiet?: boolean;
  /** What has failed, where the backend's reason alone doesn't tell. */
  failure?: I18nKey;
  /**
   * Runs before the queries in `stale` are invalidated, and is skipped after a failure.
   */
  onSuccess?: (variables: Variables) => void;
};

/** Changes something on the backend at which the user has been looking. */
function useAutomationChange<Variables, Answer>(
  change: (service: Connected<typeof AutomationService>, variables: Variables) => Promise<Answer>,
  { stale, isQuiet = false, failure, onSuccess }: ChangeOptions<Variables>,
) {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (variables: Variables) => change(connect(active, AutomationService), variables),
    onSuccess: (_answer, variables) => onSuccess?.(variables),
    // Also after a failure: maybe only the answer got lost.
    onSettled(_answer, _error, variables) {
      const keys = typeof stale === "function" ? stale(variables) : stale;
      // Not awaited: the mutation settles without waiting for the new reads.
      for (const queryKey of keys) void queryClient.invalidateQueries({ queryKey });
    },
    meta: { disableToast: isQuiet, failure },
  });
}

/**
 * Keys match by prefix, so the detail key reaches the entry of each automation, which has the id
 * appended.
 */
const AUTOMATION_KEYS = [AUTOMATIONS_QUERY_KEY, AUTOMATION_DETAIL_QUERY_KEY];

/** A run may begin or end a conversation. */
const runKeys = (automationId: string) => [
  ...AUTOMATION_KEYS,
  [...AUTOMATION_RUNS_QUERY_KEY, automationId],
  CONVERSATION_QUERY_KEYS.lists,
];

/**
 * The id is the sole variable here, so runKeys can be handed over as it is and gets that id on
 * settling.
 */
export function useDispatchAutomation() {
  const { trackAutomationExecuted } = useTracking();
  const { kind: backendKind } = useActiveBackend().backend;
  return useAutomationChange((service, id: string) => service.dispatchAutomation(id), {
    stale: runKeys,
    isQuiet: true,
    onSuccess: () => trackAutomationExecuted({ backendKind }),
  });
}

/**
 * Only the run id goes to the service. The automation id serves to find the stale keys; with a
 * wrong one the run would be cancelled, but its list would stay outdated.
 */
export const useCancelAutomationRun = () =>
  useAutomationChange(
    (service, { runId }: { automationId: string; runId: string }) =>
      service.cancelAutomationRun(runId),
    { stale: ({ automationId }) => runKeys(automationId), isQuiet: true },
  );

export function useToggleAutomation() {
  const { trackAutomationDisableButton } = useTracking();
  const { kind: backendKind } = useActiveBackend().backend;
  return useAutomationChange(
    (service, { id, enabled }: { id: string; enabled: boolean }) =>
      service.toggleAutomation(id, enabled),
    {
      stale: [...AUTOMATION_KEYS, AUTOMATION_DRAFTS_QUERY_KEY],
      isQuiet: true,
      onSuccess({ enabled }) {
        // Switching on isn't tracked here; the card actions do that before they send the request.
        if (!enabled) trackAutomationDisableButton({ backendKind });
      },
    },
  );
}

export const useUpdateAutomationTags = () =>
  useAutomationChange(
    (service, { id, tags }: { id: string; tags: string[] }) =>
      service.updateAutomation(id, { tags }),
    { stale: [...AUTOMATION_KEYS, AUTOMATION_TAGS_QUERY_KEY] },
  );

export const useUpdateAutomationKeepAlive = () =>
  useAutomationChange(
    (service, { id, keepAlive }: { id: string; keepAlive: boolean }) =>
      service.updateAutomation(id, { keep_alive: keepAlive }),
    { stale: AUTOMATION_KEYS },
  );

export const useChangeAutomationRunAs = () =>
  useAutomationChange(
    (service, { id, body }: { id: string; body: RunAsChange }) => service.changeRunAs(id, body),
    { stale: AUTOMATION_KEYS, isQuiet: true },
  );

/**
 * Shared by the single and the bulk move, since both change what belongs to a factory.
 */
const FACTORY_KEYS = [...AUTOMATION_KEYS, FACTORIES_QUERY_KEY];

export const useChangeAutomationFactory = () =>
  useAutomationChange(
    (service, { id, factoryId }: { id: string; factoryId: string | null }) =>
      service.updateAutomation(id, { factory_id: factoryId }),
    { stale: FACTORY_KEYS, isQuiet: true },
  );

/**
 * How many updates run at once. The next batch waits until the whole one before it has settled: 12
 * ids go out as 5, 5 and 2.
 */
const BATCH_SIZE = 5;

/** Never fails: it tells which automations stayed where they were. */
export const useBulkMoveAutomationsToFactory = () =>
  useAutomationChange(
    async (service, { ids, factoryId }: { ids: string[]; factoryId: string | null }) => {
      // Collects over all batches. Without ids no request is sent, and the list stays empty.
      const failedIds: string[] = [];
      for (let start = 0; start < ids.length; start += BATCH_SIZE) {
        const batch = ids.slice(start, start + BATCH_SIZE);
        // Unlike Promise.all, allSettled doesn't reject at the first failure, so one refused move
        // stops neither its batch nor the next.
        const results = await Promise.allSettled(
          batch.map((id) => service.updateAutomation(id, { factory_id: factoryId })),
        );
        // The results keep the order of the batch, so the index joins them to the ids. If the
        // second of "a", "b" and "c" is rejected, only "b" is added.
        failedIds.push(...batch.filter((_id, index) => results[index]?.status === "rejected"));
      }
      // A move that failed doesn't reach the mutation's error state, so callers have to look at
      // failedIds.
      return { failedIds };
    },
    { stale: FACTORY_KEYS, isQuiet: true },
  );

/**
 * The factory is fixed when the hook is called and not per import; undefined goes to the service
 * as it is.
 */
export function useImportAutomation(factoryId?: string) {
  const { trackAutomationImported } = useTracking();
  const { kind: backendKind } = useActiveBackend().backend;
  return useAutomationChange(
    (service, spec: AutomationImportSpec) => service.createAutomation(spec, factoryId),
    {
      stale: [AUTOMATIONS_QUERY_KEY, FACTORIES_QUERY_KEY],
      isQuiet: true,
      onSuccess: () => trackAutomationImported({ backendKind }),
    },
  );
}

export const useInstallPluginAutomation = () =>
  useAutomationChange(
    (service, request: PluginSpecRequest) => service.createPluginSpecAutomation(request),
    { stale: [AUTOMATIONS_QUERY_KEY], isQuiet: true },
  );

export function useDeleteAutomation() {
  const { trackAutomationDeleted } = useTracking();
  const { kind: backendKind } = useActiveBackend().backend;
  const queryClient = useQueryClient();
  return useAutomationChange((service, id: string) => service.deleteAutomation(id), {
    stale: [AUTOMATIONS_QUERY_KEY],
    onSuccess(id) {
      trackAutomationDeleted({ backendKind });
      // Its own page may be about to close. Only who comes back to it has to learn that it is gone.
      const queryKey = [...AUTOMATION_DETAIL_QUERY_KEY, id];
      // With "none" the entry is marked stale without a request. The detail key is left out of
      // `stale` for the same reason: invalidated there, a page still open would ask for the
      // deleted automation.
      void queryClient.invalidateQueries({ queryKey, refetchType: "none" });
    },
  });
}

export const useDeleteServerDraft = () =>
  useAutomationChange((service, draftId: string) => service.deleteServerDraft(draftId), {
    stale: [AUTOMATION_DRAFTS_QUERY_KEY, AUTOMATIONS_QUERY_KEY],
  });

/**
 * Not quiet, unlike useDispatchAutomation: disableToast stays false, and the failure text travels
 * along in meta.
 */
export const useDispatchServerDraft = () =>
  useAutomationChange((service, draftId: string) => service.dispatchServerDraft(draftId), {
    stale: [AUTOMATION_DRAFTS_QUERY_KEY, AUTOMATIONS_QUERY_KEY, CONVERSATION_QUERY_KEYS.lists],
    failure: I18nKey.AUTOMATIONS$RUN_NOW_ERROR,
  });
