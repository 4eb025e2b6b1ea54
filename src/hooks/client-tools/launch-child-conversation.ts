/*
 * Takes a launch call from its raw arguments to a child conversation and reports the outcome. The
 * arguments are validated, the cloud or local launcher is chosen by target, and the result,
 * launched or error, feeds both the toast and the message to the parent's agent. Launches for one
 * parent may overlap, while their answers are given in turn. The stored cloud start outlives the
 * launch itself and is cleared after the answer is posted.
 */
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { CHILD_CONVERSATION_RESULT_PREFIX } from "#/constants/child-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { runInTurn } from "#/utils/data/run-in-turn.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { isOutcomeUnknown } from "#/utils/errors/transient-error-retry.ts";
import { displayErrorToast, displaySuccessToastWithLink } from "#/utils/toasts.tsx";
import { writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import {
  getCloudStartKey,
  type LaunchCall,
  toLaunchError,
  validateChildConversationParams,
} from "./child-conversation-params.ts";
import { handleToolCallOnce } from "./handle-tool-call-once.ts";
import { launchCloudChildConversation } from "./launch-cloud-child-conversation.ts";
import { launchLocalChildConversation } from "./launch-local-child-conversation.ts";
import { postClientToolResult } from "./post-client-tool-result.ts";

/** Requests end without an answer while the page is being closed: then the next page is to try again. */
const RETRY_DELAY_MS = 1000;

/**
 * A failed attempt becomes an error result in place of a rejection, so that the agent still gets
 * an answer to its call.
 */
async function launch(
  action: Record<string, unknown>,
  call: LaunchCall,
  environment: ActiveBackend,
) {
  const params = validateChildConversationParams(action);
  if ("error" in params) return params;
  const launchers = connect(environment, {
    launchCloudChildConversation,
    launchLocalChildConversation,
  });
  const attempt = async () =>
    params.target === "cloud"
      ? launchers.launchCloudChildConversation(params, call)
      : launchers.launchLocalChildConversation(params, call);
  try {
    // One more attempt, and only when the outcome is unknown. Repeating doesn't double the work:
    // the local launcher derives the same conversation id from the call, and the cloud launcher
    // finds the start it has stored.
    return await attempt().catch(async (error: unknown) => {
      if (!isOutcomeUnknown(error)) throw error;
      await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
      return attempt();
    });
  } catch (error) {
    return toLaunchError(
      getApiErrorMessage(error, String(error)),
      "The launch request failed. Report the error to the user; retry only if the cause looks transient.",
    );
  }
}

/**
 * A cloud child that has no conversation id yet is launched without a url, and then no toast
 * appears.
 */
function showLaunch(result: Awaited<ReturnType<typeof launch>>): void {
  if (result.status === "error") {
    displayErrorToast(i18n.t(I18nKey.CHILD_CONVERSATION$LAUNCH_FAILED, { error: result.error }));
  } else if (result.url) {
    const text =
      result.target === "cloud"
        ? I18nKey.CHILD_CONVERSATION$LAUNCHED_CLOUD
        : I18nKey.CHILD_CONVERSATION$LAUNCHED_LOCAL;
    displaySuccessToastWithLink(i18n.t(text), i18n.t(I18nKey.CHILD_CONVERSATION$OPEN), result.url);
  }
}

/** Hands a task of the agent to a conversation of its own, and tells both the user and the agent. */
export async function launchChildConversation(
  action: Record<string, unknown>,
  call: LaunchCall,
  environment: ActiveBackend,
): Promise<void> {
  const { parentId, toolCallId } = call;
  const storageKey = `velquin-child-conversation-launches:${parentId}`;
  await handleToolCallOnce(storageKey, toolCallId, async () => {
    // Started before the turn is taken, so launches run side by side. If the second call is done
    // after 2 seconds and the first after 10, the second answer waits for the first.
    const launching = launch(action, call, environment);
    // In the order of the calls, since an answer doesn't name its own.
    await runInTurn(`${storageKey} answers`, async () => {
      const result = await launching;
      showLaunch(result);
      await postClientToolResult(environment, parentId, CHILD_CONVERSATION_RESULT_PREFIX, result);
    });
    // Cleared last: a page closed before this point leaves the entry, from which the next page
    // resumes the same start.
    writeBrowserStorage("localStorage", getCloudStartKey(call), null);
  });
}
