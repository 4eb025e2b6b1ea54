import type { ConversationEvent, ExecutionStatus } from "@velquin/agent-server-client";
import type { AgentSession, ModelAccess, NewEvent } from "../agent/agent-session.ts";
import { toModelAccess } from "../settings/llm-profiles.ts";
import { addUsage } from "./add-usage.ts";
import type { ConversationContext } from "./conversation-context.ts";
import type { RecordKeeper } from "./conversation-record.ts";
import { readValues } from "./conversation-secrets.ts";
import type { EventFeed } from "./event-feed.ts";
import { stateUpdate, transientState } from "./state-update.ts";

/** A conversation as the agent knows it. */
export function openSession(
  conversation: RecordKeeper,
  feed: EventFeed,
  context: ConversationContext,
  own: Pick<AgentSession, "signal" | "waitForConfirmation"> & Partial<AgentSession>,
): AgentSession {
  const { info, request } = conversation.record;
  const profileId = info.launched_agent_profile?.agent_profile_id;
  return {
    conversationId: info.id,
    workingDirectory: info.workspace.working_dir,
    request,
    profileInstructions: profileId
      ? context.settings.agentProfile(profileId)?.systemMessageSuffix
      : null,
    history: () => feed.events,
    append: async (event: NewEvent): Promise<ConversationEvent> => feed.append(event),
    send: (frame) => feed.show(frame),
    setStatus: async (status) => setStatus(conversation, feed, status),
    async recordUsage(usageId, usage) {
      const { stats = { usage_to_metrics: {} } } = conversation.record.info;
      const total = addUsage(stats, usageId, usage);
      conversation.change({ info: { stats: total } });
      feed.show(transientState("stats", total));
    },
    model: async () => modelOf(conversation, context),
    environment: async () => readValues(conversation.record.secrets, context),
    mask: () => conversation.mask(),
    ...own,
  };
}

export function setStatus(conversation: RecordKeeper, feed: EventFeed, status: ExecutionStatus) {
  if (conversation.record.info.execution_status === status) return;
  conversation.change({ info: { execution_status: status } });
  feed.append(stateUpdate("execution_status", status));
}

/** The user's choice for this conversation goes before what it was started with. */
function modelOf(
  { record: { request, router } }: RecordKeeper,
  { settings, secrets }: ConversationContext,
): ModelAccess | null {
  const chosen =
    router.selection.mode === "manual" &&
    router.routes.find(({ name }) => name === router.selection.manual_route_name);
  if ("agent" in request) {
    return chosen
      ? settings.modelAccess({ agentProfileId: null, llmProfileName: chosen.profile_name })
      : toModelAccess(request.agent.llm, secrets);
  }
  const llmProfileName = chosen
    ? chosen.profile_name
    : request.agent_launch_additions?.selected_llm_profile_ref;
  return settings.modelAccess({
    agentProfileId: request.agent_profile_id || null,
    ...(llmProfileName && { llmProfileName }),
  });
}
