import type { QueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import {
  CHILD_CONVERSATION_RESULT_PREFIX,
  LAUNCH_CHILD_CONVERSATION_TOOL_NAME,
} from "#/constants/child-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast, displaySuccessToastWithLink } from "#/utils/toasts.tsx";
import { toLaunchError, validateChildConversationParams } from "./child-conversation-params.ts";
import { markToolCallHandled } from "./mark-tool-call-handled.ts";
import { postClientToolResult } from "./post-client-tool-result.ts";

type LaunchCall = { parentId: string; toolCallId: string; queryClient: QueryClient };

async function launch(
  action: Record<string, unknown>,
  { parentId, queryClient }: LaunchCall,
  environment: ActiveBackend,
) {
  const params = validateChildConversationParams(action);
  if ("error" in params) return params;
  try {
    // Few conversations need them, and each would wait for their code.
    const [{ launchCloudChildConversation }, { launchLocalChildConversation }] = await Promise.all([
      import("./launch-cloud-child-conversation.ts"),
      import("./launch-local-child-conversation.ts"),
    ]);
    const launchers = connect(environment, {
      launchCloudChildConversation,
      launchLocalChildConversation,
    });
    return params.target === "cloud"
      ? await launchers.launchCloudChildConversation(params, parentId)
      : await launchers.launchLocalChildConversation(params, parentId, queryClient);
  } catch (error) {
    return toLaunchError(
      getApiErrorMessage(error, String(error)),
      "The launch request failed. Report the error to the user; retry only if the cause looks transient.",
    );
  }
}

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
export async function handleLaunchChildConversation(
  action: Record<string, unknown>,
  call: LaunchCall,
): Promise<void> {
  const { parentId, toolCallId } = call;
  const environment = getActiveBackend();
  const isNew = await markToolCallHandled(
    `velquin-child-conversation-launches:${parentId}`,
    toolCallId,
  );
  if (!isNew) return;
  const result = await launch(action, call, environment);
  showLaunch(result);
  try {
    await postClientToolResult(environment, parentId, CHILD_CONVERSATION_RESULT_PREFIX, result);
  } catch (error) {
    const source = `[${LAUNCH_CHILD_CONVERSATION_TOOL_NAME}]`;
    console.warn(`${source} Failed to report the launch result:`, error);
  }
}
