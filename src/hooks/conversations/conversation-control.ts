/*
 * Controls a running conversation: its agent, its goal, its secrets and, on a cloud, its sandbox.
 * Most operations first look up where the conversation runs, build a client for that server and
 * send it a single request. Resuming and stopping differ between backends, since a cloud may need
 * its sandbox woken or paused instead. The active backend is bound before the lookup, because the
 * user can switch while it is awaited.
 */
import { ConversationClient, type SecretSummary } from "@velquin/agent-server-client";
import { buildCustomSecrets } from "#/api/agent-server-adapter/custom-secrets.ts";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { bindToEnvironment } from "#/api/bind-to-environment.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import { pauseCloudSandbox, resumeCloudSandbox } from "#/api/cloud/conversation-service.api.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";

/** Where the conversation runs: not always on the backend that knows it. */
async function resolveConversationAccess(conversationId: string) {
  // The batch call answers with a list in the order of one requested id, so the first entry is the
  // conversation, or empty if it is unknown.
  const [record] = await AgentServerConversationService.batchGetAppConversations([conversationId]);
  if (!record) throw new Error(`V1 conversation not found: ${conversationId}`);
  return {
    conversationUrl: record.conversation_url,
    sessionApiKey: record.session_api_key,
    sandboxId: record.sandbox_id,
  };
}

/** A client of the server that runs the conversation. Nothing is sent to it after a switch. */
async function openConversation(conversationId: string): Promise<ConversationClient> {
  // Must stay ahead of the await. Taken afterwards, it would bind to whichever backend is active
  // once the lookup has finished.
  const inEnvironment = bindToEnvironment(getActiveBackend());
  const { conversationUrl, sessionApiKey } = await resolveConversationAccess(conversationId);
  return inEnvironment(
    async () =>
      new ConversationClient(
        getAgentServerClientOptions({ conversationId, conversationUrl, sessionApiKey }),
      ),
  );
}

export async function interruptConversationById(conversationId: string): Promise<void> {
  await (await openConversation(conversationId)).interruptConversation(conversationId);
}

async function wakeSandbox(conversationId: string, sandboxId: string): Promise<void> {
  const { backend, orgId } = getActiveBackend();
  const { loadedConversationId, uiEvents } = useEventStore.getState();
  const key = sessionActivityKey(backend.id, orgId, conversationId);
  const { begin, observe } = useSessionActivityStore.getState();
  // Marks where the resume began by the last event on display. If the event store holds another
  // conversation, its last event says nothing about this one, so none is given.
  begin(key, "resume", loadedConversationId === conversationId ? uiEvents.at(-1)?.id : undefined);
  try {
    await resumeCloudSandbox(sandboxId);
  } catch (error) {
    // Ends the activity begun above as failed, then passes the error on so that the caller hears
    // of it too.
    observe(key, "ERROR");
    throw error;
  }
}

/** Lets the agent go on. On a cloud its sandbox may have to wake first. */
export async function resumeConversation(conversationId: string): Promise<void> {
  const inEnvironment = bindToEnvironment(getActiveBackend());
  const { conversationUrl, sessionApiKey, sandboxId } =
    await resolveConversationAccess(conversationId);
  await inEnvironment(async () => {
    // With an address there is a server to ask, and a local backend is asked even without one.
    // Only a cloud conversation that has no address goes on to wake its sandbox.
    if (conversationUrl || !isCloudActive()) {
      const options = { conversationId, conversationUrl, sessionApiKey };
      const client = new ConversationClient(getAgentServerClientOptions(options));
      await client.runConversation(conversationId);
      return;
    }
    if (!sandboxId) {
      throw new Error(`Cannot resume: cloud conversation ${conversationId} has no sandbox_id.`);
    }
    await wakeSandbox(conversationId, sandboxId);
  });
}

export async function stopConversationRuntime(conversationId: string): Promise<void> {
  // Off the cloud there is no sandbox to pause, so stopping means interrupting the agent.
  if (!isCloudActive()) return interruptConversationById(conversationId);
  const inEnvironment = bindToEnvironment(getActiveBackend());
  const { sandboxId } = await resolveConversationAccess(conversationId);
  // Fails aloud rather than returning, since otherwise the caller would take the sandbox for
  // paused.
  if (!sandboxId) {
    throw new Error(`Cannot stop runtime: cloud conversation ${conversationId} has no sandbox_id.`);
  }
  await inEnvironment(() => pauseCloudSandbox(sandboxId));
}

/** Answered beside the agent's work, which doesn't hear of it. */
export async function askAgentSideQuestion(conversationId: string, question: string) {
  return (await openConversation(conversationId)).askAgent(conversationId, question);
}

/**
 * Rejects if the conversation can't be found, before any goal is sent.
 */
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
  // Undefined on a cloud, and also when nothing can be built from the saved secrets. Either way it
  // returns before the conversation is even looked up.
  const secrets = isCloudActive() ? undefined : buildCustomSecrets(saved);
  if (!secrets) return;
  await (await openConversation(conversationId)).updateSecrets(conversationId, { secrets });
}
