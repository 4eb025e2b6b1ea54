import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import {
  clearAutomationFormSession,
  getAutomationFormSession,
  isPendingNewAutomationSession,
  patchAutomationFormSession,
  setAutomationFormSession,
} from "#/stores/automation-form-sessions.ts";
import { automationToSetupFormState } from "#/utils/automation-setup/automation-to-form.ts";
import { draftToFormSession } from "#/utils/automation-setup/draft-to-form.ts";
import {
  type AutomationFormSession,
  mergeIntoSavedSession,
} from "#/utils/automation-setup/form-session.ts";
import { isUnsupportedEndpointError } from "#/utils/automations/is-unsupported-endpoint-error.ts";

/** What the form is about, unless that is something new. */
export type SetupSubject = { automationId: string | null; draftId: string | null };

/** Whether this tab has the form that is asked for. */
function isKnown(sessionId: string, { automationId, draftId }: SetupSubject): boolean {
  const known = getAutomationFormSession(sessionId);
  if (!known) return false;
  const { editingAutomationId = null, serverDraftId = null } = known;
  if (automationId) return editingAutomationId === automationId;
  // A conversation's form may know its draft before the conversation does.
  if (!draftId && !isPendingNewAutomationSession(sessionId)) return true;
  return editingAutomationId === null && serverDraftId === draftId;
}

/** The page has one form at a time. Those that the user has left there wait under names of their own. */
const getPlace = (sessionId: string, subject: SetupSubject): string =>
  `${sessionId}:${subject.automationId ?? subject.draftId ?? ""}`;

function changeForm(sessionId: string, subject: SetupSubject): void {
  const left = getAutomationFormSession(sessionId);
  if (left) {
    const { editingAutomationId: automationId = null, serverDraftId: draftId = null } = left;
    setAutomationFormSession(getPlace(sessionId, { automationId, draftId }), left);
  }
  const place = getPlace(sessionId, subject);
  const waiting = getAutomationFormSession(place);
  if (!waiting) return;
  setAutomationFormSession(sessionId, waiting);
  clearAutomationFormSession(place);
}

/** Puts the form in place: as the server has it, with what this tab remembers of later edits. */
export function useOpenedSession(sessionId: string, subject: SetupSubject) {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  const { automationId, draftId } = subject;

  async function readSaved(): Promise<AutomationFormSession | null> {
    const service = connect(active, AutomationService);
    if (automationId) return automationToSetupFormState(await service.getAutomation(automationId));
    return draftId ? draftToFormSession(await service.getServerDraft(draftId)) : null;
  }

  async function open(signal: AbortSignal): Promise<void> {
    const isOfConversation = !isPendingNewAutomationSession(sessionId);
    if (!isOfConversation && !isKnown(sessionId, subject)) changeForm(sessionId, subject);
    const isRemembered = isKnown(sessionId, subject);
    const saved = await readSaved().catch((error: unknown): AutomationFormSession | null => {
      if (isRemembered) return null;
      if (automationId || !draftId || !isUnsupportedEndpointError(error)) throw error;
      // The form says that the draft is gone, and makes a new one.
      return { ...EMPTY_AUTOMATION_FORM_SESSION, serverDraftId: draftId };
    });
    // The user has gone on to another one.
    signal.throwIfAborted();
    const current = isRemembered || isOfConversation ? getAutomationFormSession(sessionId) : null;
    // Nothing is newer than what this tab has saved last, and written since.
    if (current && (!saved || saved.savedContent === current.savedContent)) {
      if (saved?.serverDraftId) {
        const { serverDraftId, materializedAutomationId } = saved;
        patchAutomationFormSession(sessionId, { serverDraftId, materializedAutomationId });
      }
      return;
    }
    const session = mergeIntoSavedSession(saved ?? EMPTY_AUTOMATION_FORM_SESSION, current);
    setAutomationFormSession(sessionId, session);
  }

  const { data, error, refetch } = useQuery({
    queryKey: [
      "automation-setup-session",
      sessionId,
      automationId,
      draftId,
      active.backend.id,
      active.orgId,
    ],
    queryFn: async ({ signal }) => {
      await open(signal);
      return true;
    },
    gcTime: 0,
    staleTime: Infinity,
    // The form stays when its first draft changes the address.
    placeholderData: (previous) => (isKnown(sessionId, subject) ? previous : undefined),
    meta: { disableToast: true },
  });

  // Another tab may have saved the same one meanwhile. From here it must not be written over.
  const look = useEffectEvent(() => {
    void queryClient.invalidateQueries({ queryKey: CONVERSATION_QUERY_KEYS.detailsOf(sessionId) });
    void refetch();
  });
  useEffect(() => {
    const listener = () => look();
    window.addEventListener("focus", listener);
    return () => window.removeEventListener("focus", listener);
  }, []);
  return { isReady: data === true, error, retry: () => void refetch() };
}
