/*
 * Builds the conversation records that clients read from three sources: the organisation's memory,
 * the runtime's answer, and fields laid over in the shared state. The describe function joins them
 * for the given ids and keeps their order, with null for an id that neither memory nor state
 * knows. The list method collects the ids, lets describe do the joining and sorts the outcome.
 */
import type { AppConversation, ConversationInfo } from "@velquin/agent-server-client";
import { blankConversation, describeConversation } from "./cloud-conversation.ts";
import type { CloudState } from "./cloud-state.ts";
import type { OrganizationMemory } from "./organization-memory.ts";
import type { Runtime } from "./runtime.ts";

export type ConversationRecords = ReturnType<typeof openConversationRecords>;

/** Puts the records together from what the cloud keeps, the runtime tells and a test lays over. */
export function openConversationRecords(state: CloudState, runtime: Runtime) {
  async function describe(
    memory: OrganizationMemory,
    ids: string[],
  ): Promise<(AppConversation | null)[]> {
    // The runtime is asked only for ids in memory. Its answers are matched to them by position
    // below, so both must keep the same order.
    const kept = ids.filter((id) => memory.conversations.has(id));
    // Without its runtime a conversation counts as archived, until that one answers again.
    const answer = await runtime.conversations.getConversations(kept).catch(() => []);
    const infos = new Map<string, ConversationInfo | null>(
      kept.map((id, index) => [id, answer[index] ?? null]),
    );
    return ids.map((id) => {
      const conversation = memory.conversations.get(id);
      const laidOver = state.conversations[id];
      if (!conversation && !laidOver) return null;
      const record = conversation
        ? describeConversation(conversation, infos.get(id) ?? null, runtime)
        : blankConversation(id);
      const plans = [...memory.conversations.values()]
        .filter((other) => other.isPlan && other.parent_conversation_id === id)
        .map((plan) => plan.id);
      // Later spreads win: a laid-over field replaces what was worked out before it,
      // sub_conversation_ids included.
      return { ...record, sub_conversation_ids: plans, ...laidOver };
    });
  }

  return {
    describe,
    /** Every conversation of an organisation, the latest first. */
    async list(memory: OrganizationMemory): Promise<AppConversation[]> {
      // The set keeps an id that is both in memory and laid over from being listed twice.
      const ids = new Set([...memory.conversations.keys(), ...Object.keys(state.conversations)]);
      const records = await describe(memory, [...ids]);
      return records
        .filter((record) => record !== null)
        .toSorted((a, b) => b.updated_at.localeCompare(a.updated_at));
    },
  };
}
