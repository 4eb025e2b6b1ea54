// @vitest-environment jsdom
import type { ExecutionStatus } from "@velquin/agent-server-client";
import { expect, onTestFinished, test, vi } from "vitest";
import { createLocalPlanningConversation } from "#/api/conversation-service/planning-conversations.ts";
import { EventService } from "#/api/event-service.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { submitSecretRequest } from "#/hooks/client-tools/secret-requests.ts";
import { interruptConversationById } from "#/api/conversation-service/control-conversation.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import { useGoalStore } from "#/stores/goal-store.ts";
import { useMetricsStore } from "#/stores/metrics-store.ts";
import { useModelStore } from "#/stores/model-store.ts";
import { usePendingSecretRequestStore } from "#/stores/pending-secret-request-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { expectServerHistory } from "./expect-server-history.ts";
import { openTestPage, registerTestBackend, startTestConversation } from "./open-test-page.tsx";

/**
 * Repeats the check every 20 ms until it stops throwing, so a failed `expect` inside it means "not
 * yet" until the time runs out.
 */
const eventually = (check: () => unknown) => vi.waitFor(check, { interval: 20 });
const getStatus = (id: string) =>
  useExecutionStatusStore.getState().executionStatusByConversation[id];
const countShown = (kind: string) =>
  [...useEventStore.getState().uiEvents].filter((event) => event.kind === kind).length;

type Scenario = {
  /** "finished" unless it ends in another way. */
  end?: ExecutionStatus;
  /** The user's part. */
  join?: (conversation: AppConversation) => Promise<void>;
  /** What the page knows in the end, besides the events. */
  read?: (id: string) => unknown;
  /**
   * Left out together with `read`, it makes the last check compare undefined with undefined, which
   * passes at once.
   */
  result?: unknown;
};

/**
 * The name of a scenario is also what the page says to the agent, as in `play: tools`, so renaming
 * one here changes the message as well.
 */
const SCENARIOS: Record<string, Scenario> = {
  // Its first answer breaks off, which the second makes good.
  stream: { read: () => useErrorMessageStore.getState().errorMessage, result: null },
  tools: {
    read: () => useMetricsStore.getState().usage_breakdown?.length,
    result: 2,
  },
  confirm: {
    async join({ id, conversation_url, session_api_key }) {
      // The answer has to wait until the run has stopped for it; after that the scenario goes on
      // to `finished`.
      await eventually(() => expect(getStatus(id)).toBe("waiting_for_confirmation"));
      const answer = { accept: true };
      await EventService.respondToConfirmation(id, conversation_url, answer, session_api_key);
    },
  },
  ask: {},
  "client-tools": {
    async join() {
      // The whole block is repeated, so the error thrown for a missing request just means another
      // try. Once there is a request, it is answered with null in place of a value.
      await eventually(async () => {
        const [request] = usePendingSecretRequestStore.getState().requests;
        if (!request) throw new Error("The agent has not asked for the secret.");
        await submitSecretRequest(request, null);
      });
    },
    read: () => useConversationStore.getState().selectedTab,
    result: "terminal",
  },
  form: {},
  goal: {
    read: (id) => useGoalStore.getState().statusByConversation[id],
    result: expect.objectContaining({ status: "capped", active: false }),
  },
  errors: {
    end: "error",
    // The store holds a message key and not the readable text, so the expected result does not
    // depend on a language.
    read: () => useErrorMessageStore.getState().errorMessage,
    result: "STATUS$ERROR_LLM_SERVICE_UNAVAILABLE",
  },
  hooks: { read: () => countShown("HookExecutionEvent"), result: 3 },
  // Each call is shown once, however often it has moved on.
  acp: { read: () => countShown("ACPToolCallEvent"), result: 3 },
  switch: {
    // Reduces the entries to the two fields that matter. Their order counts: the agent's switch to
    // `careful` comes before the router's to `quick`. Without entries this gives undefined, and
    // the check is tried again.
    read: (id) =>
      useModelStore
        .getState()
        .entriesByConversation[id]?.map(({ initiator, switchedTo }) => [initiator, switchedTo]),
    result: [
      ["agent", "careful"],
      ["router", "quick"],
    ],
  },
  condense: {},
  skill: {},
  react: {},
  stuck: { end: "stuck" },
  slow: {
    end: "paused",
    async join({ id }) {
      // Waits until one action is shown, so that the interruption meets a run already under way;
      // that is why this scenario ends as `paused`.
      await eventually(() => expect(countShown("ActionEvent")).toBe(1));
      await interruptConversationById(id);
    },
  },
};

// Plays one scenario from start to end: a server and a conversation, a page connected to it, the
// message, the user's part if there is one, and then the checks of status, events and stores.
test.each(Object.entries(SCENARIOS))("follows the agent through %s", async (name, scenario) => {
  const { end = "finished", join, read, result } = scenario;
  const { backend } = await openTestAgentServer();
  const conversation = await startTestConversation(await registerTestBackend(backend));
  const page = openTestPage(conversation);
  // The page has to be connected and have its history before it speaks; the next step expects the
  // message to go out directly and not into a queue.
  await eventually(() => expect(page.connection?.isHistoryReady).toBe(true));

  expect(await page.say(`play: ${name}`)).toEqual({ queued: false });
  await join?.(conversation);
  await eventually(() => expect(getStatus(conversation.id)).toBe(end));
  // Compared once the status has settled, but still with retries, since the last events may reach
  // the page after the status does.
  await eventually(() => expectServerHistory(backend, conversation.id));
  await eventually(() => expect(read?.(conversation.id)).toEqual(result));
});

test("shows the plan that the planning agent writes", async () => {
  const { backend } = await openTestAgentServer();
  const conversation = await startTestConversation(await registerTestBackend(backend));
  // Created before the page opens, because the page is told at the start which planners belong to
  // the conversation.
  const planner = await createLocalPlanningConversation(conversation.id);
  const page = openTestPage(conversation, { planners: [planner] });
  await eventually(() => expect(page.connection?.connectionState).toBe("OPEN"));

  const { setConversationMode } = useConversationStore.getState();
  setConversationMode("plan");
  // The store outlives the test, so the mode is put back even when an expectation below fails.
  onTestFinished(() => setConversationMode("code"));
  expect(await page.say("play: plan")).toEqual({ queued: false });
  // In plan mode the message goes to the planner, so its status and history are checked and not
  // those of the conversation around it.
  await eventually(() => expect(getStatus(planner.id)).toBe("finished"));
  await eventually(() => expectServerHistory(backend, planner.id));
  // Just the beginning of the plan is fixed: the heading, an empty line and the first section.
  await eventually(() =>
    expect(useConversationStore.getState().planContent).toMatch(/^# Plan\n\n1. OBJECTIVE/),
  );
});
