/*
 * Holds a whole conversation through a relay that harms the traffic by seed, then compares what
 * the page shows and did with what the server has. One server and one relay serve all runs, and
 * the page's stores are global, so runs must follow one another and each cleans up after itself. A
 * run builds a past over a good connection, lets the harm begin, opens the page and talks. Then it
 * heals the relay, waits until page and server agree, sends again what was given back, and counts
 * messages, effects and child conversations.
 */
import { QueryClient } from "@tanstack/react-query";
import { ConversationClient, type ConversationEvent } from "@velquin/agent-server-client";
import { setTimeout as sleep } from "node:timers/promises";
import { expect, onTestFinished, vi } from "vitest";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { expectServerHistory } from "#/contexts/conversation-websocket/expect-server-history.ts";
import {
  openTestPage,
  registerTestBackend,
  startTestConversation,
} from "#/contexts/conversation-websocket/open-test-page.tsx";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { openHostileRelay } from "./open-hostile-relay.ts";
import { createSeededDice } from "./seeded-dice.ts";
import { countTexts, watchEffects } from "./watch-effects.ts";

/** The page waits for seconds where the test has milliseconds. */
const HASTE = 50;
/** By then the page knows whether its connection is dead. */
const RECOVERED_AFTER_MS = 45_000 / HASTE;
const LONGEST_WAIT_MS = 15_000;
/** So often the user talks with the planning agent of another conversation. */
const PLANNER_EACH = 4;

const call = (tool: string, input: Record<string, string>) =>
  `call: ${tool} ${JSON.stringify(input)}`;
/**
 * openTab("browser") gives: call: tavrel_ui_control {"command":"open_tab","tab":"browser"}
 */
const openTab = (tab: string) => call("tavrel_ui_control", { command: "open_tab", tab });

/** Said before the page opens. */
const PAST = [openTab("browser"), "fail: last week"];
/**
 * "Thanks" is there twice on purpose: messages are compared by how often each text occurs, so one
 * "Thanks" too few or too many shows. Both also get the same rolls, as the text is the place that
 * is rolled for.
 */
const MESSAGES = [
  "Good morning",
  [openTab("terminal"), call("request_secret", { name: "TOKEN", reason: "To try it." })].join("\n"),
  "play: stream",
  "Thanks",
  "Thanks",
  [openTab("planner"), "run: echo done"].join("\n"),
  "fail: today",
  call("launch_child_conversation", { target: "local", task: "Hello", isolation: "shared" }),
  openTab("tasklist"),
];

/** What the user has said since the page is open; not what the page has told the agent. */
const readMessages = (history: readonly ConversationEvent[]) =>
  history
    .flatMap((event) =>
      event.kind === "MessageEvent" && event.source === "user" ? event.llm_message.content : [],
    )
    .flatMap((part) => (part.type === "text" ? [part.text] : []))
    .filter((text) => !text.startsWith("[child-conversation] "))
    .slice(PAST.length);

/** An agent server behind a network that harms whatever passes. */
export async function openHostileNetwork() {
  const { backend } = await openTestAgentServer();
  const relay = await openHostileRelay(backend.host);
  onTestFinished(() => relay.close());
  // The page knows the server only by the relay's address, so its requests and sockets pass
  // through the harm, while the checks read from the server directly.
  const agentProfileId = await registerTestBackend({ ...backend, host: relay.host });
  // The test itself has a good connection.
  const client = new ConversationClient(backend);

  // A failed expectation makes waitFor ask again. Any status but "running" ends the wait, so an
  // agent that stopped with an error counts as done too, and the caller gets that status.
  const waitForAgent = (id: string) =>
    vi.waitFor(async () => {
      const { execution_status } = await client.getConversation(id);
      expect(execution_status).not.toBe("running");
      return execution_status;
    }, LONGEST_WAIT_MS);

  async function startWithPast() {
    // The conversation is created through the relay, which still does harm if the run before threw
    // before it healed.
    relay.heal();
    const conversation = await startTestConversation(agentProfileId);
    for (const text of PAST) {
      const content = [{ type: "text" as const, text }];
      await client.sendEvent(conversation.id, { role: "user", content }, { run: true });
      await waitForAgent(conversation.id);
    }
    // Counted before the page opens: expectOnce cuts the history here, and what comes before must
    // have no effect on the page.
    return { conversation, pastLength: await client.getEventCount(conversation.id) };
  }

  /** Talks with an agent through the network, and throws when anything is lost or there twice. */
  async function runConversation(seed: number): Promise<void> {
    const { conversation, pastLength } = await startWithPast();
    const { id } = conversation;
    const isPlanner = seed % PLANNER_EACH === 0;
    // With seed 4 or 8 the conversation with the past becomes the planner and a fresh one is the
    // page's own. In both cases "id" is the one with the past, whose history is checked.
    const main = isPlanner ? await startTestConversation(agentProfileId) : conversation;
    const planners = isPlanner ? [conversation] : [];
    const { setConversationMode } = useConversationStore.getState();
    setConversationMode(isPlanner ? "plan" : "code");
    // The relay rolls with the same seed but for other places. A number depends only on its place,
    // not on how many were rolled before, so timing doesn't change what the user does.
    const roll = createSeededDice(seed);
    const queryClient = new QueryClient({ defaultOptions: { queries: { retryDelay: 20 } } });
    // Pages that are opened later in the run get the same query client, and with it what earlier
    // ones have fetched.
    const openPage = () => openTestPage(main, { planners, queryClient, haste: HASTE });
    const pending = usePendingMessageStore.getState();
    const getPending = () => usePendingMessageStore.getState().pendingMessages;
    const effects = watchEffects();
    // Begins before the page opens, so that its first requests and connections can suffer too.
    relay.harm(seed);
    let page = openPage();

    // A message that can't be sent doesn't end the run: it stays pending with its error, to be
    // sent again once the relay is healed.
    const send = (messageId: string, text: string) =>
      page.say(text).catch((error: Error) => {
        pending.markPendingMessageError(messageId, error.message);
      });
    async function lookElsewhere(isForLong: boolean): Promise<void> {
      page.close();
      useEventStore.getState().clearEventsForConversation("another");
      // After a long absence the agent has finished, so the page must catch up from the history;
      // after a short one it can come back in the middle of an answer.
      if (isForLong) await waitForAgent(id);
      page = openPage();
    }
    /** Waits until the page shows what the server has, and gives that. */
    const meetServer = () =>
      vi.waitFor(
        async () => {
          // The history still grows while the agent runs, so it is read only afterwards. When any
          // check fails, all are repeated 20 ms later.
          const status = await waitForAgent(id);
          const history = await expectServerHistory(backend, id);
          const { executionStatusByConversation } = useExecutionStatusStore.getState();
          expect(executionStatusByConversation[id]).toBe(status);
          expect(page.connection?.isHistoryReady, "ready").toBe(true);
          return history;
        },
        { timeout: LONGEST_WAIT_MS, interval: 20 },
      );

    try {
      await vi.waitFor(() => {
        const ready = { connectionState: "OPEN", isHistoryReady: true, isLoadingHistory: false };
        expect(page.connection, "ready at first").toMatchObject(ready);
      }, LONGEST_WAIT_MS);
      for (const text of MESSAGES) {
        await send(pending.enqueuePendingMessage({ conversationId: main.id, text }), text);
        if (roll("leave", text) < 0.1) await lookElsewhere(roll("for long", text) < 0.5);
        // About one message in five is followed by the next without waiting for the agent.
        if (roll("listen", text) < 0.8) await waitForAgent(id);
      }
      relay.heal();

      let history = await meetServer();
      const waiting = getPending().map(({ text }) => text);
      // Each message must be in the history or still pending, but not both: one "Thanks" that
      // arrived and one that waits make the two expected, while one counted in both places would
      // make three.
      const known = countTexts([...readMessages(history), ...waiting]);
      expect(known, "arrived or given back").toEqual(countTexts(MESSAGES));

      for (let tries = 0; tries < 5 && getPending().length > 0; tries += 1) {
        // 45 000 / 50 = 900 ms. Healing doesn't revive a dead connection, so the page needs this
        // time to notice and replace it.
        await sleep(RECOVERED_AFTER_MS);
        for (const message of getPending()) {
          pending.markPendingMessageSending(message.id);
          await send(message.id, message.text);
          await waitForAgent(id);
        }
        history = await meetServer();
      }
      expect(getPending()).toEqual([]);
      expect(countTexts(readMessages(history)), "arrived").toEqual(countTexts(MESSAGES));
      await effects.expectOnce(history, pastLength, isPlanner);
      // Its request can be lost, which the agent is told, or be repeated.
      const children = relay.forwarded
        .filter((request) => request.startsWith("POST /api/conversations {"))
        .filter((request) => request.includes(id))
        .map((request) => /"conversation_id":"([^"]+)"/.exec(request)?.[1]);
      // A repeated request carries the same conversation id and counts once in the set; one that
      // was dropped was never forwarded, which leaves none.
      expect(new Set(children).size, "children").toBeLessThanOrEqual(1);
    } finally {
      // Also runs when a check throws, so that a failed seed leaves no page, watcher or pending
      // message to the next.
      page.close();
      queryClient.clear();
      effects.stop();
      setConversationMode("code");
      pending.clearPendingMessages();
    }
  }

  // The relay never empties this map, so it counts the harms of all runs together.
  return { harms: relay.harms, runConversation };
}
