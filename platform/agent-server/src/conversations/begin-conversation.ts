/*
 * Starts conversations so that repeating a request with the same id doesn't create a second one.
 * Requests without an id go straight to creation. Those with an id queue behind the one before
 * them for that id, then look in the store: a conversation found there is continued, otherwise it
 * is created now.
 */
import { compactId } from "@velquin/agent-server-client";
import type { Plugins } from "../extensions/open-plugins.ts";
import type { Conversation } from "./conversation.ts";
import type { StartRequest } from "./conversation-record.ts";
import type { ConversationStore } from "./conversation-store.ts";
import { messageEvent, type PostMessage } from "./post-message.ts";
import { withSkills } from "./with-skills.ts";

type Options = {
  store: ConversationStore;
  postMessage: PostMessage;
  plugins: Pick<Plugins, "loadSkills">;
};

/**
 * Gives what begins the conversations that clients ask for. Who has chosen its id and asks again, since
 * he has heard nothing, gets the same one.
 */
export function openBeginnings({ store, postMessage, plugins }: Options) {
  // Holds the latest request for each id that is still at work; the next one waits for it.
  const beginning = new Map<string, Promise<unknown>>();

  async function begin(wanted: StartRequest, signal: AbortSignal): Promise<Conversation> {
    const named = ("plugins" in wanted && wanted.plugins) || [];
    const skills = await Promise.all(named.map((plugin) => plugins.loadSkills(plugin, signal)));
    const start = withSkills(wanted, skills.flat());
    const { initial_message: message } = start;
    if (message?.run) {
      // The message is handed over with the creation, so that a repeated request still finds it in
      // the record and `goOn` can take it up.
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
      // A failure of the earlier request goes to its own caller; this one then tries for itself.
      await before?.catch(() => {});
      const begun = store.find(id);
      return begun ? goOn(begun) : begin(wanted, signal);
    };
    // There is no await between reading the map and setting it, so two requests can't both take
    // the same predecessor.
    const work = beginOnce();
    beginning.set(key, work);
    try {
      return await work;
    } finally {
      // A newer request may have put its own work here, and removing that would let a third one
      // start beside it.
      if (beginning.get(key) === work) beginning.delete(key);
    }
  };
}
