/*
 * Steers a conversation that exists: pausing, resuming, side questions, goals and new secrets.
 * Most calls first look up the conversation's record for the address and session key of its
 * runtime, then open a client for it and make one request. Stopping and waking on a cloud act on
 * the sandbox instead, by the id from the same record. Nothing is kept between calls, so each
 * lookup sees the current address.
 */
import { ConversationClient, type SecretSummary } from "@velquin/agent-server-client";
import { buildCustomSecrets } from "#/api/agent-server-adapter/custom-secrets.ts";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import { pauseCloudSandbox, resumeCloudSandbox } from "#/api/cloud/conversation-service.api.ts";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { batchGetAppConversations } from "./read-conversations.ts";

/** Where the conversation runs: not always on the backend that knows it. Fails after a switch. */
async function resolveConversationAccess(conversationId: string) {
  // Taken before the lookup and compared after it. Without that, the address and key of one
  // backend's conversation could be used once another is active.
  const environment = getActiveBackend();
  // The batch answers for one id with one entry, which is empty for an unknown conversation.
  const [record] = await batchGetAppConversations([conversationId]);
  if (!record) throw new Error(`V1 conversation not found: ${conversationId}`);
  assertActiveEnvironment(environment);
  return {
    conversationUrl: record.conversation_url,
    sessionApiKey: record.session_api_key,
    sandboxId: record.sandbox_id,
  };
}

type ConversationAccess = Awaited<ReturnType<typeof resolveConversationAccess>>;

const openClient = (
  conversationId: string,
  { conversationUrl, sessionApiKey }: ConversationAccess,
) =>
  new ConversationClient(
    getAgentServerClientOptions({ conversationId, conversationUrl, sessionApiKey }),
  );

/**
 * For callers that need nothing but the client. Resuming also needs the sandbox's id and so keeps
 * the access itself.
 */
const openConversation = async (conversationId: string): Promise<ConversationClient> =>
  openClient(conversationId, await resolveConversationAccess(conversationId));

export async function interruptConversationById(conversationId: string): Promise<void> {
  await (await openConversation(conversationId)).interruptConversation(conversationId);
}

/** Lets the agent go on. On a cloud its sandbox may have to wake first, which takes a while. */
export async function resumeConversationRuntime(
  conversationId: string,
  followWaking: (wake: () => Promise<void>) => Promise<void>,
): Promise<void> {
  const access = await resolveConversationAccess(conversationId);
  // An address means that there is a runtime to talk to, on a cloud too. An agent server is asked
  // even without one, since it has no sandbox that would have to wake.
  if (access.conversationUrl || !isCloudActive()) {
    await openClient(conversationId, access).runConversation(conversationId);
    return;
  }
  const { sandboxId } = access;
  // Checked before followWaking is called, so that the caller doesn't begin to show a waking that
  // can't happen.
  if (!sandboxId) {
    throw new Error(`Cannot resume: cloud conversation ${conversationId} has no sandbox_id.`);
  }
  // Hands over the waking without starting it: the caller decides when it runs and can show its
  // progress. This function ends when followWaking does.
  await followWaking(() => resumeCloudSandbox(sandboxId));
}

/** On a cloud the whole sandbox stops, on an agent server the agent. */
export async function stopConversationRuntime(conversationId: string): Promise<void> {
  // Decided before the lookup, because interruptConversationById makes its own.
  if (!isCloudActive()) return interruptConversationById(conversationId);
  const { sandboxId } = await resolveConversationAccess(conversationId);
  // Without an id there is nothing to pause, and returning quietly would look like a successful
  // stop.
  if (!sandboxId) {
    throw new Error(`Cannot stop runtime: cloud conversation ${conversationId} has no sandbox_id.`);
  }
  await pauseCloudSandbox(sandboxId);
}

/** Answered beside the agent's work, which doesn't hear of it. */
export async function askAgentSideQuestion(conversationId: string, question: string) {
  return (await openConversation(conversationId)).askAgent(conversationId, question);
}

export async function startConversationGoal(
  conversationId: string,
  goal: { objective: string; max_iterations?: number },
): Promise<void> {
  await (await openConversation(conversationId)).startGoal(conversationId, goal);
}

export async function stopConversationGoal(conversationId: string): Promise<void> {
  await (await openConversation(conversationId)).stopGoal(conversationId);
}

export async function resumeConversationGoal(conversationId: string): Promise<void> {
  await (await openConversation(conversationId)).resumeGoal(conversationId);
}

/** Makes saved secrets known to a conversation that runs. Clouds do that themselves. */
export async function attachSecretsToConversation(
  conversationId: string,
  saved: SecretSummary[],
): Promise<void> {
  // On a cloud this ends before the record is looked up, so no request is made at all.
  const secrets = isCloudActive() ? undefined : buildCustomSecrets(saved);
  if (!secrets) return;
  await (await openConversation(conversationId)).updateSecrets(conversationId, { secrets });
}
