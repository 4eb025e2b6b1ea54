import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AUTOMATION_FORM_QUERY_KEY, CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { shouldRetryTransientError } from "#/query-client-config.ts";
import {
  addPageForm,
  findPageForm,
  getAutomationFormSession,
  patchAutomationFormSession,
  setAutomationFormSession,
} from "#/stores/automation-form-sessions.ts";
import { automationToSetupFormState } from "#/utils/automation-setup/automation-to-form.ts";
import { draftToFormSession } from "#/utils/automation-setup/draft-to-form.ts";
import {
  type AutomationFormSession,
  getFormSubject,
  mergeIntoSavedSession,
} from "#/utils/automation-setup/form-session.ts";
import { isUnsupportedEndpointError } from "#/utils/automations/is-unsupported-endpoint-error.ts";

/** What the form is about, unless that is something new. */
export type SetupSubject = {
  automationId: string | null;
  draftId: string | null;
  /** Where something new belongs. */
  factoryId?: string | null;
};

/**
 * Finds the form of a conversation, or the page's form for what its address names: as the server has it,
 * with what this tab remembers of later edits. Without an id there is nothing to show or to save.
 */
export function useOpenedForm(conversationId: string | null, subject: SetupSubject) {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  const { automationId, draftId, factoryId } = subject;
  const subjectId = automationId ?? draftId;
  const findForm = () => conversationId ?? findPageForm(subjectId);

  async function readSaved(): Promise<AutomationFormSession | null> {
    const service = connect(active, AutomationService);
    if (automationId) return automationToSetupFormState(await service.getAutomation(automationId));
    return draftId ? draftToFormSession(await service.getServerDraft(draftId)) : null;
  }

  async function open(signal: AbortSignal): Promise<string> {
    const id = findForm();
    const known = getAutomationFormSession(id ?? "");
    // A conversation's form may know its draft before the conversation does.
    const isRemembered = known && (!subjectId || getFormSubject(known) === subjectId);
    const saved = await readSaved().catch((error: unknown): AutomationFormSession | null => {
      const isGone = isUnsupportedEndpointError(error);
      // Nobody can save it any more.
      if (automationId && isGone) throw error;
      if (isRemembered) return null;
      if (!draftId || !isGone) throw error;
      // The form says that the draft is gone, and makes a new one.
      return { ...EMPTY_AUTOMATION_FORM_SESSION, serverDraftId: draftId };
    });
    // The user has gone on to another one.
    signal.throwIfAborted();
    const current = getAutomationFormSession(id ?? "");
    // Nothing is newer than what this tab has saved last, and written since.
    if (id && current && (!saved || saved.savedContent === current.savedContent)) {
      if (saved?.serverDraftId) {
        const { serverDraftId, materializedAutomationId } = saved;
        patchAutomationFormSession(id, { serverDraftId, materializedAutomationId });
      }
      return id;
    }
    const blank = { ...EMPTY_AUTOMATION_FORM_SESSION, factoryId: factoryId ?? undefined };
    const session = mergeIntoSavedSession(saved ?? blank, current);
    if (!id) return addPageForm(session);
    setAutomationFormSession(id, session);
    return id;
  }

  const { data, error, refetch } = useQuery({
    queryKey: [
      ...AUTOMATION_FORM_QUERY_KEY,
      conversationId,
      automationId,
      draftId,
      active.backend.id,
      active.orgId,
    ],
    queryFn: ({ signal }) => open(signal),
    gcTime: 0,
    staleTime: Infinity,
    retry: shouldRetryTransientError,
    // The form stays when its first draft changes the address.
    placeholderData: (previous) => (previous === findForm() ? previous : undefined),
    meta: { disableToast: true },
  });

  // Another tab may have saved the same one meanwhile. From here it must not be written over.
  const look = useEffectEvent(() => {
    if (conversationId) {
      const queryKey = CONVERSATION_QUERY_KEYS.detailsOf(conversationId);
      void queryClient.invalidateQueries({ queryKey });
    }
    void refetch();
  });
  useEffect(() => {
    const listener = () => look();
    window.addEventListener("focus", listener);
    return () => window.removeEventListener("focus", listener);
  }, []);
  return {
    formId: error ? null : (data ?? null),
    isDraft: draftId !== null,
    error,
    retry: () => void refetch(),
  };
}

export type OpenedForm = ReturnType<typeof useOpenedForm>;
