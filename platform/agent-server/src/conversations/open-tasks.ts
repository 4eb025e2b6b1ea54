import type { UsageMetrics } from "@velquin/agent-server-client";
import { boundedText } from "../../../server-kit/src/programs/bounded-output.ts";
import type { AgentTask } from "../agent/agent-session.ts";
import { checkBudget } from "../agent/check-budget.ts";
import { untilAborted } from "../agent/perform-action.ts";
import { shortenTitle } from "../agent/write-title.ts";
import type { SettingsForConversations } from "../settings/settings-store.ts";
import type { ConversationContext, TaskPayer } from "./conversation-context.ts";
import type { ConversationRecord } from "./conversation-record.ts";
import type { ConversationStore } from "./conversation-store.ts";
import { copyRecord } from "./copy-record.ts";
import { messageEvent } from "./post-message.ts";
import { closingWords, taskFrom } from "./relay.ts";

const MAX_RESULT_BYTES = 40_000;

/** Why an agent has stopped before the end of its task, by the status of its conversation. */
const REASONS: Record<string, string> = {
  idle: "The user has refused what it wanted to do, so it has stopped.",
  paused: "The user has stopped it.",
  stuck: "It did the same over and over, so it was stopped.",
  error: "It has failed.",
};

/** What agents have others do for them, each in a conversation of its own. */
export function openTasks(
  store: ConversationStore,
  settings: SettingsForConversations,
): ConversationContext["tasks"] {
  /** By the id of the conversation that works on a task. */
  const payers = new Map<string, TaskPayer>();

  return {
    async run(session, task) {
      const parent = store.find(session.conversationId);
      if (!parent) throw new Error("The conversation is being closed.");
      checkBudget(session);
      const spentBefore = session.spent();
      const { max_budget_per_run: budget } = session.request;
      const record = taskRecord(parent.record, task, budget && budget - spentBefore);
      // Only with projects does the page show from whom a message is.
      const firstMessage = settings.hasProjects()
        ? taskFrom(parent, task.text)
        : messageEvent([{ type: "text", text: task.text }]);

      const child = await store.begin({ ...record, firstMessage });
      const { agent, feed } = await child.open();
      payers.set(task.id, {
        pay: (usage) => session.recordUsage(`task ${usage.model_name}`, withoutContext(usage)),
        // Tasks that go on at once share what is left.
        spent: () => session.spent() - spentBefore,
      });
      try {
        session.signal.throwIfAborted();
        agent.wake();
        await untilAborted(session.signal, agent.rest());
      } catch (error) {
        await agent.pause();
        throw error;
      } finally {
        payers.delete(task.id);
      }

      if (store.find(task.id) !== child) throw new Error("The user has deleted its conversation.");
      const status = child.record.info.execution_status;
      const words = boundedText(closingWords(feed.events), MAX_RESULT_BYTES);
      if (status === "finished") return { text: words, isDone: true };
      return { text: [REASONS[status], words].filter(Boolean).join("\n\n"), isDone: false };
    },
    payerOf: (conversationId) => payers.get(conversationId),
  };
}

/** How full another agent's memory is says nothing about that of the one that pays. */
function withoutContext({ accumulated_token_usage: tokens, ...usage }: UsageMetrics): UsageMetrics {
  return {
    ...usage,
    ...(tokens && { accumulated_token_usage: { ...tokens, context_window: 0, per_turn_token: 0 } }),
  };
}

/** The same agent with the same rules, but for what only makes sense where a user follows it. */
function taskRecord(
  parent: ConversationRecord,
  { id, role, text }: AgentTask,
  budget: number | undefined,
): ConversationRecord {
  const { info, request, ...record } = copyRecord(parent, id);
  if ("agent" in request) throw new Error("A planner has nobody work for it.");
  const additions = request.agent_launch_additions;
  const suffix = [additions?.system_message_suffix_append, describeRole(role)];
  return {
    ...record,
    isTask: true,
    request: {
      ...request,
      client_tools: [],
      max_budget_per_run: budget,
      agent_launch_additions: {
        ...additions,
        system_message_suffix_append: suffix.filter(Boolean).join("\n\n"),
      },
    },
    info: {
      ...info,
      title: shortenTitle(`${role}: ${text}`),
      max_budget_per_run: budget ?? null,
      parent_conversation_id: parent.info.id,
    },
  };
}

const describeRole = (role: string) =>
  `You work as "${role}" on a task that another agent gives you. Nobody answers questions here: where something is open, choose the sensible way. The other agent gets your closing message and nothing else, so put into it all that it has to know.`;
