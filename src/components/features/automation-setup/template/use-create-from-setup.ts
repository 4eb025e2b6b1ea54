/*
 * Sends the create request of a template and notes in the template setup store that it was sent.
 * The note holds the backend scope and the time; it is written before the request and removed on
 * success or on an error whose outcome is known. While it stays, callers see isUnanswered, and the
 * next attempt hands the first time on as lostSince.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AUTOMATIONS_QUERY_KEY } from "#/hooks/query-keys.ts";
import { getTemplateSetup, useTemplateSetupStore } from "#/stores/template-setup-store.ts";
import { isOutcomeUnknown } from "#/utils/errors/transient-error-retry.ts";
import { createFromSetup, type TemplateRequest } from "./create-from-setup.ts";

/** Makes the automation of a template, once, however often its answer gets lost. */
export function useCreateFromSetup(templateId: string) {
  const active = useActiveBackend();
  const scope = getBackendScopeKey(active);
  const queryClient = useQueryClient();
  // The lazy initializer makes one Map for the life of the component, so a repeated attempt gets
  // the same uploads.
  const [uploads] = useState(() => new Map<string, string>());
  const { change, forget } = useTemplateSetupStore.getState();
  const { sent } = useTemplateSetupStore((state) => getTemplateSetup(state, templateId));
  // A request that went to another backend scope doesn't count as unanswered on this one.
  const unanswered = sent?.scope === scope ? sent : null;

  const mutation = useMutation({
    mutationFn(request: TemplateRequest) {
      // A note that exists keeps its time: first sent at 1000 and repeated at 5000, lostSince is
      // 1000. A first attempt passes null.
      if (!unanswered) change(templateId, { sent: { scope, since: Date.now() } });
      const lostSince = unanswered?.since ?? null;
      return createFromSetup(active, request, { lostSince, uploads });
    },
    onSuccess: () => forget(templateId),
    onError(error) {
      if (!isOutcomeUnknown(error)) change(templateId, { sent: undefined });
    },
    // Runs after failures too, since a request whose answer was lost may still have made an
    // automation.
    onSettled: () => queryClient.invalidateQueries({ queryKey: AUTOMATIONS_QUERY_KEY }),
    meta: { disableToast: true },
  });
  return {
    create: mutation.mutate,
    isPending: mutation.isPending,
    isDone: mutation.isSuccess,
    /** The backend may have made it: until that is known, nothing of it can be changed. */
    isUnanswered: unanswered !== null,
  };
}
