/*
 * Switches an experimental feature on a backend and brings the cached list of features in line
 * with the answer. The returned function adds the backend of the current render to the change, and
 * the request and the cache steps take it from there, so selecting another backend meanwhile
 * doesn't redirect them. Reads of the list are cancelled before the request and again after it,
 * then the answer replaces its entry, and a new read follows on success and failure alike.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { ExperimentalFeature } from "@velquin/agent-server-client";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { updateExperimentalFeature } from "#/api/experimental-features-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import { experimentalFeaturesQueryKey } from "./use-experimental-features.ts";

type Change = Pick<ExperimentalFeature, "key" | "enabled">;

/** Switches a feature of the backend that is active at the call, whichever is when the answer comes. */
export function useUpdateExperimentalFeature() {
  const { backend } = useActiveBackend();
  const queryClient = useQueryClient();
  // A list that was asked for before would bring the old state back.
  const cancelReading = (target: Backend) =>
    queryClient.cancelQueries({ queryKey: experimentalFeaturesQueryKey(target) });

  const { mutate, isPending } = useMutation({
    mutationFn: ({ target, key, enabled }: Change & { target: Backend }) =>
      updateExperimentalFeature(target, key, enabled),
    onMutate: ({ target }) => cancelReading(target),
    onSuccess: async (updated, { target }) => {
      // A read may have begun while the request was under way and could still carry the old state.
      await cancelReading(target);
      // Without a cached list the updater returns undefined, and nothing is written.
      queryClient.setQueryData<ExperimentalFeature[]>(
        experimentalFeaturesQueryKey(target),
        (features) => features?.map((feature) => (feature.key === updated.key ? updated : feature)),
      );
    },
    onError: (error) =>
      displayRequestErrorToast(error, i18n.t(I18nKey.SETTINGS$EXPERIMENTAL_UPDATE_FAILED)),
    onSettled: (_updated, _error, { target }) =>
      queryClient.invalidateQueries({ queryKey: experimentalFeaturesQueryKey(target) }),
    meta: { disableToast: true },
  });
  return { mutate: (change: Change) => mutate({ ...change, target: backend }), isPending };
}
