/*
 * Builds the object through which an agent reads and changes its conversation. Identity, request,
 * profile and project are fixed when the session is opened, while history, costs, model and
 * secrets are looked up at each call. Changes go to the record through `conversation.change` and
 * to the clients through the feed. What the caller gives in `own` replaces the defaults above it,
 * such as the null `browser`, but `skills` comes after it and so can't be replaced.
 */
import { basename, dirname } from "node:path";
import type { ConversationEvent, ExecutionStatus } from "@velquin/agent-server-client";
import type { AgentSession, NewEvent } from "../agent/agent-session.ts";
import { addCalledSkills } from "../agent/call-skills.ts";
import { locatePath } from "../workspace/locate-path.ts";
import { addUsage } from "./add-usage.ts";
import { isWordOfUser } from "./board-tags.ts";
import type { ConversationContext } from "./conversation-context.ts";
import type { RecordKeeper } from "./conversation-record.ts";
import { secretsFor } from "./conversation-secrets.ts";
import type { EventFeed } from "./event-feed.ts";
import { loadAgentSkills } from "./load-agent-skills.ts";
import { modelOf, openLlmProfiles } from "./open-llm-profiles.ts";
import { stateUpdate, transientState } from "./state-update.ts";

/** A conversation as the agent knows it. */
export function openSession(
  conversation: RecordKeeper,
  feed: EventFeed,
  context: ConversationContext,
  own: Pick<AgentSession, "signal" | "waitForConfirmation"> & Partial<AgentSession>,
): AgentSession {
  const { info, request, isTask } = conversation.record;
  const profile = profileOf(conversation, context);
  // Loading skills needs the session itself, so they are left out here and added on return. The
  // functions below refer to this constant, which is set by the time that they are called.
  const session: Omit<AgentSession, "skills"> = {
    conversationId: info.id,
    workingDirectory: info.workspace.working_dir,
    request,
    profile,
    llmProfiles: openLlmProfiles(conversation, profile, context),
    notedProject: context.settings.keepsNotes() ? findProject(conversation, context) : null,
    noteDraft: context.noteDraft,
    project: context.projects.of(info.id),
    runTask: isTask || "agent" in request ? null : (task) => context.tasks.run(session, task),
    browser: null,
    mcpServers: null,
    history: () => feed.events,
    async append(event: NewEvent): Promise<ConversationEvent> {
      // The first message of a task comes from another agent, so it calls no skills. Other events
      // go straight to the feed, without the cost of loading skills.
      const mayCallSkills = event.kind === "MessageEvent" && isWordOfUser(event) && !isTask;
      if (!mayCallSkills) return feed.append(event);
      const skills = await loadAgentSkills(session, context);
      return feed.append(addCalledSkills(event, skills, feed.events, conversation.mask()));
    },
    send: (frame) => feed.show(frame),
    setStatus: async (status) => setStatus(conversation, feed, status),
    // The record keeps the total, and clients get it as a frame that isn't stored. The usage of a
    // task is then also added to the conversation that started it, through its payer.
    async recordUsage(usageId, usage) {
      const { stats = { usage_to_metrics: {} } } = conversation.record.info;
      const total = addUsage(stats, usageId, usage);
      conversation.change({ info: { stats: total } });
      feed.show(transientState("stats", total));
      await context.tasks.payerOf(info.id)?.pay(usage);
    },
    // A task counts what its parent has spent since the task began: with 2.00 before and 3.50 now,
    // that is 1.50. `??` lets a payer's 0 stand. Without a payer the costs of all usages are added
    // up.
    spent: () =>
      context.tasks.payerOf(info.id)?.spent() ??
      Object.values(conversation.record.info.stats?.usage_to_metrics ?? {}).reduce(
        (sum, { accumulated_cost }) => sum + accumulated_cost,
        0,
      ),
    model: async () => modelOf(conversation, profile, context),
    secrets: async () => secretsFor(conversation.record, context),
    // Secrets come last, so one with the same name as a git variable wins.
    environment: async (command) => ({
      ...context.settings.gitIdentity(),
      ...secretsFor(conversation.record, context, command),
    }),
    keyPlaces: context.keyPlaces,
    mask: () => conversation.mask(),
    ...own,
  };
  return { ...session, skills: () => loadAgentSkills(session, context) };
}

/** The folder that later conversations share, unlike a worktree or one that was made for this one. */
function findProject(
  { record: { info, request, worktree } }: RecordKeeper,
  { home }: ConversationContext,
): string {
  const { working_dir } = info.workspace;
  const folder = worktree ? locatePath(home, request.workspace.working_dir) : working_dir;
  // A folder named after the id without its hyphens was made for this conversation alone, so its
  // parent counts: for the id "ab-cd", "/work/abcd" gives "/work".
  return basename(folder) === info.id.replaceAll("-", "") ? dirname(folder) : folder;
}

/** Conversations of older installations don't hold it themselves. */
function profileOf(
  { record: { profile, info } }: RecordKeeper,
  { settings }: ConversationContext,
): AgentSession["profile"] {
  const id = info.launched_agent_profile?.agent_profile_id;
  return profile ?? (id ? settings.ownAgentProfile(id) : null);
}

/**
 * An unchanged status returns early, so that no second event is stored for it. A real change also
 * drops the first message, which `settleHistory` would otherwise still add to a history that has
 * no message.
 */
export function setStatus(conversation: RecordKeeper, feed: EventFeed, status: ExecutionStatus) {
  if (conversation.record.info.execution_status === status) return;
  conversation.change({
    info: { execution_status: status },
    firstMessage: undefined,
    wasCutShort: false,
  });
  feed.append(stateUpdate("execution_status", status));
}
