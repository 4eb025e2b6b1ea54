import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import {
  createCloudAppConversation,
  searchCloudConversations,
} from "#/api/cloud/conversation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { EventService } from "#/api/event-service.ts";
import type {
  AppConversation,
  AppConversationStartRequest,
  AppConversationStartTask,
} from "#/types/app-conversation.ts";
import { isUserMessageEvent } from "#/utils/conversations/event-guards.ts";
import { joinTextParts } from "#/utils/conversations/tool-record.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { getHttpStatus, isTransientRequestError } from "#/utils/errors/transient-error-retry.ts";
import { buildCloudStartRequest } from "./build-cloud-start-request.ts";
import type { CreateConversationOptions } from "./create-conversation-options.ts";

/** By then a warm sandbox has its conversation. A cold one takes minutes, for which nobody would wait. */
const APPEARS_WITHIN_MS = 20_000;
const LOOK_INTERVAL_MS = 1000;
/** The cloud's clock may be behind this one. With more, an older start of the same words would count. */
const CLOCK_DIFFERENCE_MS = 10_000;

/** When starts were sent whose answer never came, by the id that all attempts of a start share. */
const unanswered = new Map<string, { first: number; latest: number }>();

/** Any other answer says that nothing has begun. */
const hasNoAnswer = (error: unknown): boolean =>
  isTransientRequestError(error) && [undefined, 408, 502, 504].includes(getHttpStatus(error));

/** The cloud names a start task only in the answer that was lost, but lists what has become of it. */
async function findStarted(
  request: AppConversationStartRequest,
  since: number,
  environment: ActiveBackend,
): Promise<AppConversation | undefined> {
  const { items } = await connect(environment, {
    searchCloudConversations,
  }).searchCloudConversations();
  const text = joinTextParts(request.initial_message?.content);
  for (const conversation of items) {
    const isLater = parseServerTimestamp(conversation.created_at).getTime() >= since;
    if (!isLater || conversation.selected_repository !== request.selected_repository) continue;
    const search = { limit: 20, sortOrder: "TIMESTAMP" } as const;
    const events = await connect(environment, EventService).searchEvents(
      conversation.id,
      conversation.conversation_url,
      conversation.session_api_key,
      search,
    );
    const message = events.items.find(isUserMessageEvent);
    if (message && joinTextParts(message.llm_message.content) === text) return conversation;
  }
  return undefined;
}

async function waitForStarted(
  request: AppConversationStartRequest,
  { first, latest }: { first: number; latest: number },
  environment: ActiveBackend,
): Promise<AppConversation | undefined> {
  for (;;) {
    const found = await findStarted(request, first - CLOCK_DIFFERENCE_MS, environment);
    if (found || Date.now() > latest + APPEARS_WITHIN_MS) return found;
    await new Promise((resolve) => setTimeout(resolve, LOOK_INTERVAL_MS));
  }
}

const toReadyTask = (
  conversation: AppConversation,
  request: AppConversationStartRequest,
): AppConversationStartTask => ({
  id: conversation.id,
  created_by_user_id: conversation.created_by_user_id,
  status: "READY",
  detail: null,
  app_conversation_id: conversation.id,
  agent_server_url: null,
  request,
  created_at: conversation.created_at,
  updated_at: conversation.updated_at,
});

/**
 * A cloud can't tell that it is asked for the same start again, and would let a second agent do the
 * same task. So after an answer that was lost, what the first attempt has begun is looked for.
 */
export async function startCloudConversation(
  options: CreateConversationOptions,
  environment: ActiveBackend,
): Promise<AppConversationStartTask> {
  const request = buildCloudStartRequest(options);
  const { conversationId: startId = "" } = options;
  const earlier = unanswered.get(startId);
  const started = earlier && (await waitForStarted(request, earlier, environment));
  if (started) {
    unanswered.delete(startId);
    return toReadyTask(started, request);
  }

  const now = Date.now();
  try {
    return await connect(environment, { createCloudAppConversation }).createCloudAppConversation(
      request,
    );
  } catch (error) {
    // Without a message there is no task that could be done twice.
    if (startId && request.initial_message && hasNoAnswer(error)) {
      unanswered.set(startId, { first: earlier?.first ?? now, latest: now });
    }
    throw error;
  }
}
