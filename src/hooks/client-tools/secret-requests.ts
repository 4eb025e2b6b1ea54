/*
 * Puts an agent's request for a secret to the user and reports the answer without the secret's
 * value. A call enters the pending store once, and the form later submits either the saved secret
 * or null. Submitting takes the request out of the store, attaches the secret to the conversation
 * and posts the outcome to the environment where the request was answered. If that fails after a
 * switch of environment, the request goes back into the store.
 */
import type { SecretSummary } from "@velquin/agent-server-client";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import {
  REQUEST_SECRET_TOOL_NAME,
  SECRET_REQUEST_RESULT_PREFIX,
} from "#/constants/secret-request.ts";
import { isActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { attachSecretsToConversation } from "#/api/conversation-service/control-conversation.ts";
import {
  type SecretRequest,
  usePendingSecretRequestStore,
} from "#/stores/pending-secret-request-store.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { handleToolCallOnce } from "./handle-tool-call-once.ts";
import { postClientToolResult } from "./post-client-tool-result.ts";

/** What the agent is told. It never sees the secret. */
type SecretRequestResult =
  | { status: "saved"; name: string }
  | { status: "not_saved"; name: string; guidance: string }
  | { status: "error"; name: string; error: string; guidance: string };

/** Of the mutation that saves the secret. */
export const secretRequestQueryKey = (toolCallId: string) => ["secret-request", toolCallId];

/** Puts the agent's question to the user, once. */
export function enqueueSecretRequest(
  { name, reason }: Record<string, unknown>,
  conversationId: string,
  toolCallId: string,
): Promise<void> {
  // The arguments come untyped from the agent. A reason that isn't text becomes null and doesn't
  // keep the request from the user.
  return handleToolCallOnce(`velquin-secret-requests:${conversationId}`, toolCallId, () =>
    usePendingSecretRequestStore.getState().enqueue({
      conversationId,
      toolCallId,
      name: ofType("string", name) ?? "",
      reason: ofType("string", reason) ?? null,
    }),
  );
}

/**
 * A failed attachment becomes a result and not a rejection, so the agent hears of it too. Once
 * something is saved, the user's name for it replaces the requested one.
 */
async function resolveSecretRequest(
  { conversationId, name }: SecretRequest,
  secret: SecretSummary | null,
): Promise<SecretRequestResult> {
  if (!secret) {
    return {
      status: "not_saved",
      name,
      guidance:
        "The user dismissed the form without saving the secret. Ask them how they want to proceed; never ask them to paste it into the chat.",
    };
  }
  try {
    await attachSecretsToConversation(conversationId, [secret]);
    return { status: "saved", name: secret.name };
  } catch (error) {
    return {
      status: "error",
      name: secret.name,
      error: getApiErrorMessage(error, String(error)),
      guidance:
        "The secret was saved to the user's settings but could not be attached to this conversation. It will be available in new conversations; tell the user.",
    };
  }
}

/** Takes the secret that the user saved, which may have another name, or null when they declined. */
export async function submitSecretRequest(
  request: SecretRequest,
  secret: SecretSummary | null,
): Promise<void> {
  const { conversationId, toolCallId } = request;
  // Noted before the first await, because the user may switch backends while the secret is being
  // attached.
  const environment = getActiveBackend();
  const { requests, dismiss, enqueue } = usePendingSecretRequestStore.getState();
  // A second click finds the request gone and ends here, so the agent isn't told twice.
  if (!requests.some((pending) => pending.toolCallId === toolCallId)) return;
  // Has to come before the attaching: a click during that wait would otherwise still find the
  // request pending.
  dismiss(toolCallId);
  const result = await resolveSecretRequest(request, secret);
  // Shown before the report is sent, so the user learns of the failure even if the agent can't be
  // reached.
  if (result.status === "error") displayErrorToast(result.error);
  try {
    await postClientToolResult(environment, conversationId, SECRET_REQUEST_RESULT_PREFIX, result);
  } catch (error) {
    // The agent still waits there for an answer, which the user can give when they come back.
    if (!isActiveEnvironment(environment)) enqueue(request);
    // The error ends here, so the caller's promise is fulfilled even when the report failed.
    console.warn(`[${REQUEST_SECRET_TOOL_NAME}] Failed to report the request result:`, error);
  }
}
