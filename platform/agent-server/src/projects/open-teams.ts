/*
 * Starts, finds, instructs and lets go of the conversations of a project. Membership isn't kept in
 * a list: it is the "project" tag of each conversation, while the project stores just the id of
 * its coordinator. New conversations, coordinator and workers alike, go through one path that
 * creates, opens and checks them, and removes them again on failure. Orders go from the
 * coordinator to the members, and reports come back the other way, both as relayed messages. The
 * number of orders between two messages of the user is limited.
 */
import { randomUUID } from "node:crypto";
import {
  compactId,
  type CreateProjectRequest,
  type Project,
  type StartConversationRequest,
} from "@velquin/agent-server-client";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { boundedText } from "../../../server-kit/src/programs/bounded-output.ts";
import type { AgentTeam } from "../agent/agent-project.ts";
import type { NewEvent } from "../agent/agent-session.ts";
import { messageText } from "../agent/message-text.ts";
import { transcript } from "../agent/transcript.ts";
import { isBoardTag, isWordOfUser, withoutTags } from "../conversations/board-tags.ts";
import type { Conversation } from "../conversations/conversation.ts";
import type { ConversationStore } from "../conversations/conversation-store.ts";
import { closingWords, relay, taskFrom } from "../conversations/relay.ts";
import type { SettingsForConversations } from "../settings/settings-store.ts";
import { loadHooks } from "../workspace/load-hooks.ts";
import type { Projects, StoredProject } from "./open-projects.ts";

type Options = {
  projects: Projects;
  store: ConversationStore;
  settings: SettingsForConversations;
  home: string;
};

/**
 * The four named fields are for addMember itself. Whatever else is set goes into the request for
 * the new conversation, where three fields have no default and must be given.
 */
type Work = {
  title: string;
  folder: string;
  firstMessage?: NewEvent;
  hasOwnPolicy?: boolean | undefined;
} & Partial<StartConversationRequest> &
  Pick<StartConversationRequest, "agent_profile_id" | "confirmation_policy" | "max_iterations">;

const MAX_READ_BYTES = 40_000;
/** Else agents that wake one another might go on for ever, and cost money, with nobody there. */
const MAX_ORDERS = 100;
/**
 * The names of tools that checkOrders counts. A tool that isn't listed here gives orders without
 * limit.
 */
const ORDERS = ["start_conversation", "message_conversation"];

export type Teams = ReturnType<typeof openTeams>;

/** The conversations of projects. Which one belongs to which project stands in its tags. */
export function openTeams({ projects, store, settings, home }: Options) {
  // Gives null for a project without a coordinator and also when its conversation is gone, since
  // the stored id outlives it.
  const coordinatorOf = ({
    coordinator_conversation_id: id,
  }: Pick<StoredProject, "coordinator_conversation_id">): Conversation | null =>
    id === null ? null : store.find(id);

  /** In the order in which they were started. */
  function membersOf(project: StoredProject): Conversation[] {
    // The coordinator carries the same project tag as the others, so it has to be left out by
    // comparison.
    const coordinator = coordinatorOf(project);
    return [...store.all()]
      .filter((other) => other.record.info.tags.project === project.id && other !== coordinator)
      .sort((a, b) => (a.record.info.created_at < b.record.info.created_at ? -1 : 1));
  }

  function letGo(conversation: Conversation): void {
    // The ask tag stays: the question is still open, whether or not the conversation is on a
    // board.
    const isOfProject = (key: string) => isBoardTag(key) && key !== "ask";
    const tags = withoutTags(conversation.record.info.tags, isOfProject);
    conversation.change({ info: { tags } });
  }

  // Asks the current list, because a project object that a caller holds may outlast the project.
  const exists = ({ id }: StoredProject) => projects.list().some((other) => other.id === id);

  async function addMember(
    project: StoredProject,
    { title, folder, firstMessage, hasOwnPolicy, ...request }: Work,
    signal?: AbortSignal,
  ): Promise<Conversation> {
    // Those of a workspace are for the user to judge, who isn't asked here.
    const hooks = await loadHooks(home, home);
    // The order of the spread matters. What stands before the request is a default that it may
    // override, as a worker's worktree does; the workspace and the tags come after it, so that no
    // request can put the conversation elsewhere.
    const conversation = await store.create(
      {
        ...(hooks && { hook_config: hooks }),
        client_tools: [],
        stuck_detection: true,
        autotitle: false,
        worktree: false,
        secrets: settings.secretLookups(),
        ...request,
        workspace: { kind: "LocalWorkspace", working_dir: folder },
        tags: { project: project.id },
      },
      {
        title,
        ...(firstMessage && { firstMessage }),
        ...(hasOwnPolicy !== undefined && { hasOwnPolicy }),
      },
    );
    // From here on the conversation is in the store, so every failure has to take it out again.
    try {
      const { agent } = await conversation.open();
      // All this takes a while, in which the user may have thought better of it.
      signal?.throwIfAborted();
      // No await stands between this check and the wake, so the project can't be deleted in
      // between.
      if (!exists(project)) throw new Error("The project was deleted.");
      if (firstMessage) agent.wake();
    } catch (error) {
      // Who hears that it has failed will start another one.
      await store.remove(conversation.record.info.id);
      // The caller hears the first error, unless the removal fails too: then that one is thrown
      // instead.
      throw error;
    }
    return conversation;
  }

  // The coordinator's id is that of a conversation that was found, not the stored one, so callers
  // get null once it has been deleted.
  const toAnswer = (project: StoredProject): Project => ({
    id: project.id,
    name: project.name,
    description: project.description,
    coordinator_conversation_id: coordinatorOf(project)?.record.info.id ?? null,
    worker_agent_profile_id: project.worker_agent_profile_id,
    created_at: project.created_at,
    updated_at: project.updated_at,
  });

  return {
    toAnswer,
    coordinatorOf,
    membersOf,
    letGo,

    async create(request: CreateProjectRequest): Promise<Project> {
      const { name, description = "", coordinator, worker_agent_profile_id: worker } = request;
      // Checked before anything is stored, so a refusal leaves nothing to undo.
      if (worker && !settings.ownAgentProfile(worker)) {
        throw new ApiError(
          422,
          "This agent profile can't work in a project. Choose one of the server's own agents.",
        );
      }
      // The project comes first, since addMember tags the conversation with its id and throws if
      // it isn't listed. The coordinator's id is made up here and asked for when the conversation
      // is created; until then coordinatorOf gives null.
      const project = projects.create({
        name,
        description,
        coordinator_conversation_id: coordinator ? randomUUID() : null,
        worker_agent_profile_id: worker ?? null,
      });
      if (!coordinator) return toAnswer(project);
      const { working_dir, title, ...rules } = coordinator;
      try {
        // There is no first message, so addMember opens the coordinator's agent but doesn't wake
        // it.
        await addMember(project, {
          ...rules,
          title: title || name,
          folder: working_dir,
          agent_profile_id: settings.projectProfileId("coordinator"),
          max_budget_per_run: settings.runRules().max_budget_per_run,
          conversation_id: project.coordinator_conversation_id ?? undefined,
        });
      } catch (error) {
        // On a full disk the project stays. The caller has to hear of the disk all the same.
        await projects.remove(project.id).catch(() => {});
        throw error;
      }
      return toAnswer(project);
    },

    /** Its conversations stay. They are let go first: cut short, it is still there to be deleted. */
    async remove(project: StoredProject): Promise<void> {
      const coordinator = coordinatorOf(project);
      // The list is a copy, so tags can change during the loop. It lacks the coordinator, which
      // needs the line below.
      for (const conversation of membersOf(project)) letGo(conversation);
      if (coordinator) letGo(coordinator);
      await projects.remove(project.id);
    },

    /** What the coordinator of the project can do with other conversations. */
    lead(project: StoredProject, coordinator: Conversation): AgentTeam {
      return {
        async start({ title, task, folder, worktree }, signal) {
          // Comes before anything is created, so an order over the limit leaves no conversation
          // behind.
          await checkOrders(coordinator);
          const { info, request } = coordinator.record;
          // A worker runs under the rules of its coordinator's own request, not under the current
          // settings.
          const { confirmation_policy, max_iterations, max_budget_per_run } = request;
          const work = {
            title,
            folder,
            agent_profile_id: settings.projectProfileId("worker", project.worker_agent_profile_id),
            parent_conversation_id: info.id,
            worktree,
            // Nobody gets around what the user wants to be asked by having another one do it.
            confirmation_policy,
            hasOwnPolicy: coordinator.record.hasOwnPolicy,
            ...("security_analyzer" in request && { security_analyzer: request.security_analyzer }),
            max_iterations,
            max_budget_per_run,
            firstMessage: taskFrom(coordinator, task),
          };
          const conversation = await addMember(project, work, signal);
          return conversation.record.info.id;
        },
        async tell(id, text) {
          // Members alone can be told something. The coordinator isn't among them, so it can't
          // send orders to itself.
          const conversation = membersOf(project).find((member) => member === store.find(id));
          if (!conversation) throw new Error(`The project has no conversation ${id}.`);
          await checkOrders(coordinator);
          return relay("Sent by", coordinator, conversation, text);
        },
        // Reaches further than tell: besides the conversations of the project, it allows one from
        // outside whose id the user has written to the coordinator. The messages are searched only
        // when the tag doesn't already settle it.
        async read(id) {
          const conversation = store.find(id);
          const isOurs = conversation?.record.info.tags.project === project.id;
          if (!conversation || !(isOurs || (await isMentioned(coordinator, id)))) {
            throw new Error(
              `Neither has the project a conversation ${id}, nor has the user named it.`,
            );
          }
          const { feed } = await conversation.open();
          return boundedText(transcript(feed.events), MAX_READ_BYTES);
        },
      };
    },

    /** Tells the coordinator what has come of a conversation, unless the user has the next move. */
    async report(project: StoredProject, conversation: Conversation): Promise<void> {
      const coordinator = coordinatorOf(project);
      const { execution_status: status, tags } = conversation.record.info;
      const hasEnded = ["finished", "error", "stuck"].includes(status);
      // Nothing is sent without a coordinator, about the coordinator itself, for a status such as
      // "waiting_for_confirmation", or while an ask is open.
      if (!coordinator || coordinator === conversation || !hasEnded || tags.ask) return;
      const { feed } = await conversation.open();
      const words = boundedText(closingWords(feed.events), MAX_READ_BYTES);
      // A worker that got stuck after the words "Tests fail." is reported as "It has stopped
      // (stuck). Tests fail."
      const text = status === "finished" ? words : `It has stopped (${status}). ${words}`;
      await relay("Update from", conversation, coordinator, text);
    },
  };
}

async function checkOrders(coordinator: Conversation): Promise<void> {
  const { feed } = await coordinator.open();
  // If the user's last word has index 7, counting starts at 8. If there is none, findLastIndex
  // gives -1 and the whole feed counts.
  const since = feed.events.findLastIndex(isWordOfUser) + 1;
  const orders = feed.events
    .slice(since)
    .filter((event) => event.kind === "ActionEvent" && ORDERS.includes(event.tool_name));
  // With a limit of 100, the hundredth order in the feed still passes and the next one throws. A
  // new message of the user starts the count again.
  if (orders.length <= MAX_ORDERS) return;
  throw new Error(
    `You have given others ${MAX_ORDERS} orders since the user's last message. Tell the user where the project stands, and go on when they want it.`,
  );
}

/** Anybody's text may hold the id of a conversation that is no business of the project. */
async function isMentioned(coordinator: Conversation, id: string): Promise<boolean> {
  // Only words of the user count. Both sides are compacted, so the id is found in another spelling
  // too.
  const { feed } = await coordinator.open();
  return feed.events
    .filter(isWordOfUser)
    .some((event) => compactId(messageText(event)).includes(compactId(id)));
}
