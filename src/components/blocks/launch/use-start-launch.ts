/*
 * Sends the creation request for a launch that is already in the launch store, and writes the
 * outcome back there: a target id on success, a message on failure. Once the conversation exists,
 * the home page's leftovers are cleared, the form is handed over, and the attachments are set
 * going before the target id is published. Calling the returned function again with the same id is
 * the retry. If the user has meanwhile moved to another backend or organisation, a toast tells of
 * the failure and the launch is removed.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { getGitlabRelayErrorCode } from "#/api/git/gitlab-relay.ts";
import { clearLlmProfileChosenBeforeStart } from "#/components/blocks/composer/before-start-llm-profile.ts";
import { HOME_PROMPT_DRAFT_KEY } from "#/components/blocks/composer/use-composer-draft.ts";
import { handOverAutomationSetup } from "#/hooks/launch/hand-over-automation-setup.ts";
import { useCreateConversation } from "#/hooks/launch/use-create-conversation.ts";
import { GITLAB_RELAY_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { flushPendingTaskAttachments } from "#/hooks/sending/flush-pending-task-attachments.ts";
import { takeBackFirstMessage } from "#/hooks/sending/take-back-first-message.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  type ConversationLaunch,
  LAUNCH_ID_PREFIX,
  useConversationLaunchStore,
} from "#/stores/conversation-launch-store.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";

/** What the user has chosen and written for the next conversation since then stays. */
function forgetPreparation({ backendId, orgId, message, request }: ConversationLaunch): void {
  if (request.suppressRouterAtStart) clearLlmProfileChosenBeforeStart(backendId, orgId);
  // Only a draft equal to the sent text is cleared. After sending "Fix it ", a stored "Fix it"
  // goes, while "Fix it now" stays.
  if (readBrowserStorage("sessionStorage", HOME_PROMPT_DRAFT_KEY) === message.trim()) {
    writeBrowserStorage("sessionStorage", HOME_PROMPT_DRAFT_KEY, null);
  }
}

/** Asks for a launch's conversation, for the first time or after a failure. The launch tells how it goes. */
export function useStartLaunch() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const create = useCreateConversation({ disableToast: true });
  const { trackAutomationSetupCreated, trackAutomationSetupFailed } = useTracking();

  return async (launchId: string): Promise<void> => {
    // Read at call time and not while rendering, so a launch begun a moment earlier in the same
    // handler is found.
    const { launches, update } = useConversationLaunchStore.getState();
    const launch = launches[launchId];
    if (!launch) return;
    // Takes the old message away before the retry is under way.
    if (launch.error) update(launchId, { error: undefined });
    const { automationTemplateId: automationId } = launch;
    try {
      // The conversation's id is the launch id without its prefix, so a retry asks for the same
      // conversation. A rejection ends up in the catch below.
      const { conversation_id: targetId } = await create.mutateAsync({
        ...launch.request,
        conversationId: launchId.slice(LAUNCH_ID_PREFIX.length),
      });
      if (automationId) trackAutomationSetupCreated({ automationId, setupMode: "assisted" });
      forgetPreparation(launch);
      // Awaited before the target id is published, so the form has been handed over by the time
      // others learn of the conversation.
      if (launch.automationSetupDraft) {
        await handOverAutomationSetup(targetId, launch.automationSetupDraft);
      }
      // Started here but awaited only after the update, so the target id doesn't wait for the
      // sending to end, and a rejection still reaches the catch.
      const isSent = flushPendingTaskAttachments(launchId, targetId);
      update(launchId, { targetId });
      await isSent;
    } catch (error) {
      if (automationId) trackAutomationSetupFailed({ automationId, setupMode: "assisted" });
      const fallback = t(I18nKey.CONVERSATION$ERROR_STARTING_CONVERSATION);
      const message = getRequestErrorMessage(error, fallback);
      const { gitlabRelay } = launch;
      const isRelayRefused = getGitlabRelayErrorCode(error) !== null;
      // The relay is marked as rejected only if the launch used one and the error carries a relay
      // code. Other errors set the message alone.
      update(launchId, {
        error: message,
        ...(gitlabRelay && isRelayRefused && { gitlabRelay: { ...gitlabRelay, rejected: true } }),
      });
      // The organisation may not offer it any more.
      if (isRelayRefused) {
        void queryClient.invalidateQueries({ queryKey: GITLAB_RELAY_QUERY_KEYS.all });
      }
      // Asked now and not at the start, since the user may have switched meanwhile. On the same
      // backend and organisation the launch stays with its error, ready for a retry.
      const { backend, orgId } = getActiveBackend();
      if (backend.id === launch.backendId && orgId === launch.orgId) return;
      // The user has gone to another backend, where no page tells of this start.
      displayErrorToast(message);
      takeBackFirstMessage(launchId);
      // From here on, a call with this id finds no launch and returns at once.
      useConversationLaunchStore.getState().remove(launchId);
    }
  };
}
