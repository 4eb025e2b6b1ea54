import { compactId } from "@velquin/agent-server-client";
import { loadPluginSkills } from "../extensions/load-plugin-skills.ts";
import type { Conversation } from "./conversation.ts";
import type { StartRequest } from "./conversation-record.ts";
import type { ConversationStore } from "./conversation-store.ts";
import { messageEvent, type PostMessage } from "./post-message.ts";
import { withPluginSkills } from "./with-plugin-skills.ts";

type Options = {
  store: ConversationStore;
  postMessage: PostMessage;
  extensionsPath: string | null;
};

/**
 * Gives what begins the conversations that clients ask for. Who has chosen its id and asks again, since
 * he has heard nothing, gets the same one.
 */
export function openBeginnings({ store, postMessage, extensionsPath }: Options) {
  const beginning = new Map<string, Promise<unknown>>();

  async function begin(wanted: StartRequest, signal: AbortSignal): Promise<Conversation> {
    const start = await withPluginSkills(wanted, (plugin) =>
      loadPluginSkills(plugin, { signal, extensionsPath }),
    );
    const { initial_message: message } = start;
    if (message?.run) {
      return goOn(await store.create(start, { firstMessage: messageEvent(message.content) }));
    }
    const conversation = await store.create(start);
    await conversation.open();
    if (message) await postMessage(conversation, message);
    return conversation;
  }

  /** Has the agent do what it hasn't begun yet, or what its server has died over. */
  async function goOn(conversation: Conversation): Promise<Conversation> {
    const { agent } = await conversation.open();
    const { firstMessage, wasCutShort } = conversation.record;
    if (firstMessage) agent.titleSoon();
    if (firstMessage || wasCutShort) agent.nudge();
    return conversation;
  }

  return async (wanted: StartRequest, signal: AbortSignal): Promise<Conversation> => {
    const id = "conversation_id" in wanted && wanted.conversation_id;
    if (!id) return begin(wanted, signal);
    const key = compactId(id);
    const before = beginning.get(key);
    const beginOnce = async () => {
      await before?.catch(() => {});
      const begun = store.find(id);
      return begun ? goOn(begun) : begin(wanted, signal);
    };
    const work = beginOnce();
    beginning.set(key, work);
    try {
      return await work;
    } finally {
      if (beginning.get(key) === work) beginning.delete(key);
    }
  };
}
