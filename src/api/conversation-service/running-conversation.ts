/*
 * Talks to a conversation that is already running: sends messages, answers the agent's questions,
 * condenses its memory and reads its current state. Each function opens a client for the runtime
 * it is given, and without an address that client leads to the active agent server. On a cloud
 * this default would be the wrong place, so the functions that change something first make sure
 * that they have an address. Sending looks the runtime up, while answering and condensing rely on
 * what the caller passes in.
 */
import {
  type AskUserAnswerEvent,
  ConversationClient,
  type ConversationStats,
  type UserMessage,
} from "@velquin/agent-server-client";
import { readConversationTitle } from "#/api/agent-server-adapter/app-conversation.ts";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import { toAcpEffortChoices, toAcpModelOptions } from "#/utils/acp/models.ts";
import {
  type ConversationRuntime,
  resolveCloudConversationRuntime,
} from "./conversation-runtime.ts";
import { requireDirectConversationInfo } from "./direct-conversation-info.ts";

/** Without an address it leads to the active agent server. */
const openClient = (runtime?: ConversationRuntime) =>
  new ConversationClient(getAgentServerClientOptions(runtime));

/** Sets the agent to work on the message. */
export async function sendMessage<Message extends Pick<UserMessage, "role" | "content">>(
  conversationId: string,
  message: Message,
  runtime?: ConversationRuntime,
): Promise<Message> {
  // On a cloud the given runtime is just a starting point, and the lookup rejects while the
  // sandbox is still starting. Elsewhere it is used as it is, and may be missing.
  const client = openClient(
    isCloudActive() ? await resolveCloudConversationRuntime(conversationId, runtime) : runtime,
  );
  await client.sendEvent(conversationId, message, { run: true });
  return message;
}

/**
 * The answer belongs to the question with this askId, and names an option by its index, counted
 * from zero, or gives a text of its own.
 */
export async function answerAskUser(
  conversationId: string,
  askId: string,
  answer: { optionIndex?: number; text?: string },
  runtime: ConversationRuntime = {},
): Promise<AskUserAnswerEvent> {
  // A cloud needs both the address and the key, and neither is looked up here. A local backend
  // passes with the empty default.
  if (isCloudActive() && !(runtime.conversationUrl && runtime.sessionApiKey)) {
    throw new Error("Conversation sandbox is still starting.");
  }
  return openClient(runtime).answerAskUser(conversationId, askId, answer);
}

/** Shortens what the agent remembers of the conversation, at once. */
export async function condenseConversation(
  conversationId: string,
  conversationUrl?: string | null,
  sessionApiKey?: string | null,
): Promise<void> {
  // Stops before a client is opened, as one without an address would lead to the active agent
  // server.
  if (isCloudActive() && !conversationUrl) {
    throw new Error(
      "AgentServerConversationService.condenseConversation requires a conversation URL on cloud backends",
    );
  }
  await openClient({ conversationUrl, sessionApiKey }).condenseConversation(conversationId);
}

/**
 * Serves as the list that is searched at run time and as the source of the type below, so a status
 * added here is known to both.
 */
const RUNTIME_STATUSES = [
  "idle",
  "running",
  "paused",
  "waiting_for_confirmation",
  "finished",
  "error",
  "stuck",
] as const;
type RuntimeStatus = (typeof RUNTIME_STATUSES)[number];

/**
 * Null and unknown values become "idle": "paused" stays "paused", while "sleeping" would turn into
 * "idle". Callers can thus rely on one of the listed values.
 */
function toRuntimeStatus(status: string | null): RuntimeStatus {
  return RUNTIME_STATUSES.find((known) => known === status) ?? "idle";
}

/** The conversation as the agent server that runs it sees it, which is ahead of a cloud's record. */
export async function getRuntimeConversation(
  conversationId: string,
  conversationUrl?: string | null,
  sessionApiKey?: string | null,
) {
  const client = openClient({ conversationUrl, sessionApiKey });
  // The raw answer is checked and filled with defaults first, so the fields below can be read
  // without further tests.
  const info = requireDirectConversationInfo(await client.getConversation(conversationId));
  // Missing stats become an empty usage map, which spares callers a null check.
  return {
    id: info.id,
    title: readConversationTitle(info),
    metrics: info.metrics,
    created_at: info.created_at,
    updated_at: info.updated_at,
    status: toRuntimeStatus(info.execution_status),
    max_budget_per_run: info.max_budget_per_run,
    stats: info.stats ?? ({ usage_to_metrics: {} } satisfies ConversationStats),
    available_models: toAcpModelOptions(info.available_models),
    current_effort: info.current_effort,
    available_efforts: toAcpEffortChoices(info.available_efforts),
  };
}

/**
 * Derived from the function, so a field added to its result appears here by itself.
 */
export type RuntimeConversation = Awaited<ReturnType<typeof getRuntimeConversation>>;
