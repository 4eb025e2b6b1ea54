/*
 * Mounts the chat with a fixed navigation and an idle socket, and puts functions on window through
 * which a driver outside the page times it. openConversation has to come first: it fills the event
 * store and mounts a new root, and the other functions work on the store and the scroller it
 * leaves behind. Changes to the store are timed one per frame and come back as arrays of
 * milliseconds. streamInBackground and getKeyPresses belong together, since they share one
 * interval and one list of key presses.
 */
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { ChatInterface } from "#/components/features/chat/chat-interface.tsx";
import { AgentServerUIProviders } from "#/components/providers/agent-server-ui-providers.tsx";
import { NavigationProvider } from "../src/hooks/page/navigation-context.ts";
import { ConversationWebSocketContext } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { getDefaultI18n, initializeI18n, waitForI18n } from "#/i18n/index.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import "#/styles/page.css";
import { createEvent } from "./create-event.ts";
import { collectLongTasks, wait } from "./in-page.js";

const ANSWER = `The router read its address **twice**: once in \`useAddress\` and again in the effect.

- the effect takes the address from the hook
- tests hand in any address they like

\`\`\`ts
const [, id = ""] = /^\\/conversations\\/([^/]+)/.exec(path) ?? [];
\`\`\`
`;
/**
 * Indexes 0, 6 and 12 ask the question. The rest are handed ANSWER, but createEvent uses it only
 * at remainder 5, as for 5 or 11, and ignores it for tool calls and their results.
 */
const createMessage = (index) =>
  createEvent(index, index % 6 === 0 ? "Why does the home screen show for a moment?" : ANSWER);

const navigation = {
  currentPath: "/conversations/bench",
  conversationId: "bench",
  isNavigating: false,
  navigate() {},
};
const socket = {
  connectionState: "OPEN",
  mainConnectionState: "OPEN",
  recoveryState: "idle",
  recoveryConversationId: null,
  isLoadingHistory: false,
  isHistoryReady: true,
  hasConnectedOnce: true,
  sendMessage: async () => ({ queued: false }),
  reconnect() {},
};

const store = () => useEventStore.getState();
const waitForFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** How long a change keeps the page busy until its new layout is there. */
function measure(change) {
  const start = performance.now();
  // Makes React render the change before it returns, so that the work can't slip into a later task
  // outside the measured time.
  flushSync(change);
  // Reading offsetHeight forces the layout. A height is at least 0, so the expression gives the
  // elapsed time and not false.
  return document.body.offsetHeight >= 0 && performance.now() - start;
}

async function measureFrames(count, change) {
  const costs = [];
  for (let index = 0; index < count; index++) {
    costs.push(measure(change));
    // Gives each change a frame of its own, outside the measured time.
    await waitForFrame();
  }
  return costs;
}

let root;

window.openConversation = async (count) => {
  await waitForI18n(initializeI18n(getDefaultI18n()));
  // Stops a background stream that is still running, which would otherwise write into the
  // conversation being opened. Before the first stream there is no interval, and this does
  // nothing.
  clearInterval(streaming);
  root?.unmount();
  const box = document.createElement("div");
  document.body.replaceChildren(box);
  store().clearEventsForConversation("bench");
  // Filled before the root is mounted, so that the first render already meets the whole
  // conversation.
  store().addEvents(Array.from({ length: count }, (_, index) => createMessage(index)));
  useExecutionStatusStore.getState().setExecutionStatus("bench", "running");

  root = createRoot(box);
  const start = performance.now();
  root.render(
    <AgentServerUIProviders contentClassName="h-dvh min-h-0">
      <NavigationProvider value={navigation}>
        <ConversationWebSocketContext value={socket}>
          <ChatInterface />
        </ConversationWebSocketContext>
      </NavigationProvider>
    </AgentServerUIProviders>,
  );
  while (!document.querySelector("[data-row-key]")) await waitForFrame();
  // A row is in the document by now; one more frame lets the browser show it before the time is
  // taken.
  await waitForFrame();
  const duration = performance.now() - start;
  // Not part of the duration: work that follows the opening can end here instead of counting
  // towards the next measurement.
  await wait(300);
  return duration;
};

// The number of stored events serves as the next index: after 0 to 49 comes 50, whose remainder 2
// makes it a tool call.
window.receiveEvents = (count) =>
  measureFrames(count, () => store().addEvent(createMessage(store().events.length)));

function addPiece() {
  // Anchored to the last event, as seq counts from 0 like the index: with 170 events that is 169.
  store().openStreamingSlot({ item_id: "answer", anchor_seq: store().events.length - 1 });
  store().appendStreamingDeltas([{ item_id: "answer", kind: "text", content: "word by word " }]);
}
window.streamAnswer = (count) => measureFrames(count, addPiece);

let streaming;
let keyPresses = [];
new PerformanceObserver((list) => {
  const presses = list.getEntries().filter(({ name }) => name === "keydown");
  // The duration of such an entry runs from the key press to the next paint. Presses under the
  // threshold of 16 ms get no entry, so there can be fewer durations than typed characters.
  keyPresses.push(...presses.map(({ duration }) => duration));
}).observe({ type: "event", durationThreshold: 16 });

window.streamInBackground = () => {
  keyPresses = [];
  streaming = setInterval(addPiece, 16);
};
window.getKeyPresses = async () => {
  // The entries of the last presses arrive only after their paint, so the list is read a little
  // later.
  await wait(300);
  clearInterval(streaming);
  return keyPresses;
};

window.scrollToStart = async () => {
  const scroller = document.querySelector("[data-testid=chat-scroll]");
  scroller.scrollTop = scroller.scrollHeight;
  await wait(300);
  const frames = [];
  const tasks = await collectLongTasks(async () => {
    while (scroller.scrollTop > 0) {
      const start = performance.now();
      // The browser stops scrollTop at 0, which ends the loop: from 1500 with a height of 600 it
      // goes to 900, 300 and 0.
      scroller.scrollTop -= scroller.clientHeight;
      // The list follows in the frame, the next task comes after it.
      await waitForFrame();
      await wait(0);
      frames.push(performance.now() - start);
    }
  });
  return { frames, tasks };
};
