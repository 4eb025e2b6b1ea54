// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import type { ConversationEvent } from "@velquin/agent-server-client";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { useGoalStore } from "#/stores/goal-store.ts";
import { useMetricsStore } from "#/stores/metrics-store.ts";
import { useModelStore } from "#/stores/model-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { usePendingSecretRequestStore } from "#/stores/pending-secret-request-store.ts";
import { runHistoryEffects } from "./run-history-effects.ts";
import { runMainEventEffects } from "./run-main-event-effects.ts";
import { runPlanningEventEffects } from "./run-planning-event-effects.ts";

/**
 * Shared by every test here, so cached entries outlive the test that wrote them. A test that
 * depends on an entry sets it first.
 */
const queryClient = new QueryClient();

/**
 * The given fields are spread last, so they can replace the default timestamp and source. The cast
 * lets a test leave out fields that the effect under test doesn't read.
 */
const event = (id: string, fields: Record<string, unknown>) =>
  ({ id, timestamp: "2030-01-01T00:00:00Z", source: "agent", ...fields }) as ConversationEvent;
/**
 * The key doubles as the event's id, so two updates of the same key share one id. Tests that put
 * several of them in the event store together must give each its own.
 */
const update = (key: string, value: unknown) =>
  event(key, { kind: "ConversationStateUpdateEvent", source: "environment", key, value });
/**
 * The id also serves as the tool call's id, so observations with different ids belong to different
 * calls.
 */
const observation = (id: string, fields: Record<string, unknown>) =>
  event(id, {
    kind: "ObservationEvent",
    source: "environment",
    action_id: "a",
    tool_name: "tool",
    tool_call_id: id,
    observation: fields,
  });
/**
 * The tool's name is the event's id, while the call id is the same for all actions made here.
 */
const action = (tool_name: string, fields: Record<string, unknown>) =>
  event(tool_name, { kind: "ActionEvent", tool_name, tool_call_id: "call", action: fields });
const userMessage = (id: string, text: string) =>
  event(id, {
    kind: "MessageEvent",
    source: "user",
    llm_message: { role: "user", content: [{ type: "text", text }] },
  });
const failure = event("failure", {
  kind: "ServerErrorEvent",
  source: "environment",
  detail: "No credit left",
  code: "budget",
});

/**
 * Hands events straight to the effects without storing them. A test whose effect looks back into
 * the event store has to add the events itself beforehand.
 */
const follow = (...events: ConversationEvent[]) => {
  for (const each of events) runMainEventEffects(each, { conversationId: "c1", queryClient });
};

// Only these three stores start afresh. Goals, model switches, events and the selected tab carry
// over between tests, so tests that are sensitive to them clear them or use another conversation
// id.
beforeEach(() => {
  useMetricsStore.getState().resetMetrics();
  useErrorMessageStore.getState().removeErrorMessage();
  usePendingMessageStore.getState().clearPendingMessages();
});

test("an error of the conversation stays until the next one, one of the connection does not", () => {
  // The goal update is not an error, so it triggers clearConnectionError. That must leave an error
  // of type "conversation" alone.
  follow(failure, update("goal", { active: true }));
  expect(useErrorMessageStore.getState()).toMatchObject({
    errorMessage: "No credit left",
    errorType: "conversation",
    errorCode: "budget",
  });
  // This replaces the error above with one of type "connection", which the next event that is not
  // an error should clear.
  useErrorMessageStore.getState().setErrorMessage("Offline", "connection");
  follow(update("goal", { active: false }));
  expect(useErrorMessageStore.getState().errorMessage).toBeNull();
  expect(useGoalStore.getState().statusByConversation.c1).toEqual({ active: false });
});

test("an error has been read once somebody writes on", () => {
  const store = () => useErrorMessageStore.getState();
  // Storing comes before the effects, because forgetReadError searches the stored events both for
  // the error on display and for whatever came after it.
  const followStored = (stored: ConversationEvent) => {
    useEventStore.getState().addEvent(stored);
    follow(stored);
  };
  useEventStore.getState().clearEventsForConversation("c1");
  followStored(failure);
  // It arrives after the error but is dated a year before it, 2029 against 2030, so it doesn't
  // show that the user has read the error.
  followStored({ ...userMessage("late", "Earlier"), timestamp: "2029-01-01T00:00:00Z" });
  expect(store().errorMessage).toBe("No credit left");
  // Dated 2031, this one does come after the error, which therefore no longer stands.
  followStored({ ...userMessage("next", "Go on"), timestamp: "2031-01-01T00:00:00Z" });
  expect(store().errorMessage).toBeNull();
});

test("the side panels follow the agent", () => {
  // Two usages with this cost add up to 0.5 + 0.5 = 1. Only the second has a budget, so the total
  // takes 3 rather than null.
  const metrics = { accumulated_cost: 0.5, max_budget_per_task: null };
  follow(
    update("stats", {
      usage_to_metrics: { agent: metrics, title: { ...metrics, max_budget_per_task: 3 } },
    }),
    action("tavrel_ui_control", { kind: "x", command: "open_tab", tab: "browser" }),
  );
  expect(useMetricsStore.getState()).toMatchObject({
    cost: 1,
    max_budget_per_task: 3,
    sourceConversationId: "c1",
  });
  // The tab was opened by the client tool call, the last step of the main event effects.
  expect(useConversationStore.getState().selectedTab).toBe("browser");
});

test("what the agent edits is read anew", () => {
  // The first key is for the list of changes, the other two for the diffs of single files, named
  // by their path inside the project.
  const keys = [
    ["file_changes", "c1", "url"],
    ["file_diff", "c1", "src/a.ts"],
    ["file_diff", "c1", "src/b.ts"],
  ];
  for (const key of keys) queryClient.setQueryData(key, "old");
  // The action names an absolute path, which has to be matched to the relative "src/a.ts" in the
  // query key.
  follow(action("file_editor", { kind: "FileEditorAction", path: "/workspace/project/src/a.ts" }));
  // The list and the edited file's diff become stale, while the diff of the untouched src/b.ts
  // stays valid.
  expect(keys.map((key) => queryClient.getQueryState(key)?.isInvalidated)).toEqual([
    true,
    true,
    false,
  ]);
});

test("a switch to another model counts once, live or loaded", () => {
  const switched = { kind: "SwitchLLMObservation", profile_name: "fast", active_model: "m" };
  const queryKey = ["user", "conversation", "c1", "backend", null];
  queryClient.setQueryData(queryKey, { id: "c1", llm_model: "old" });
  // The failed switch must leave no entry. The good one comes a second time below with the same
  // id, as happens when an event is both loaded and streamed, and must not add another.
  follow(observation("1", { ...switched, is_error: true }), observation("2", switched));
  follow(observation("2", switched));
  const { entriesByConversation, activeProfileByConversation } = useModelStore.getState();
  expect(entriesByConversation.c1).toMatchObject([
    { id: "history-switch:2", switchedTo: "fast", initiator: "agent" },
  ]);
  expect(activeProfileByConversation.c1).toBe("fast");
  // The cached record takes the model from active_model, not the profile's name.
  expect(queryClient.getQueryData(queryKey)).toEqual({ id: "c1", llm_model: "m" });
});

test("lists tell of a question until the user has answered", () => {
  const queryKey = ["user", "conversation", "c1", "backend", null];
  // The existing tag shows that setting and removing the question leaves other tags in place.
  queryClient.setQueryData(queryKey, { id: "c1", tags: { team: "web" } });
  const getTags = () => queryClient.getQueryData<{ tags: object }>(queryKey)?.tags;
  follow(action("ask_user", { kind: "AskUserAction", question: "Which day?" }));
  expect(getTags()).toEqual({ team: "web", ask: "Which day?" });
  // A message sent by another conversation also has the source "user", but it doesn't answer the
  // question.
  follow({ ...userMessage("1", "Hurry"), sender: "conversation:2" } as ConversationEvent);
  expect(getTags()).toHaveProperty("ask");
  follow(userMessage("2", "Friday"));
  expect(getTags()).toEqual({ team: "web" });
});

test("a goal is still under way after the page was loaded again", () => {
  // Gives iterations 0, 1 and 2, active, inactive and active again, each with its own id and one
  // second apart.
  const goals = [true, false, true].map((active, place) => ({
    ...update("goal", { active, iteration: place }),
    id: `goal-${place}`,
    timestamp: `2030-01-01T00:00:0${place}Z`,
  }));
  const page = { hasMore: false, nextPageId: null };
  const { addEvents, clearEventsForConversation } = useEventStore.getState();
  clearEventsForConversation("c2");
  // Runs even when an assertion fails, so these events don't leak into later tests.
  onTestFinished(() => clearEventsForConversation(null));
  addEvents(goals, page);
  // The page ends with iteration 1, which is inactive, while the store already has iteration 2.
  // The expected status shows that the store's newest update wins.
  runHistoryEffects("c2", { events: goals.slice(0, 2), ...page, afterSeq: null });
  expect(useGoalStore.getState().statusByConversation.c2).toEqual({ active: true, iteration: 2 });
});

test("the echo of a message ends its wait, live or loaded", () => {
  const { enqueuePendingMessage } = usePendingMessageStore.getState();
  const getPending = () =>
    usePendingMessageStore.getState().pendingMessages.map(({ text }) => text);
  for (const text of ["one", "two", "three"]) enqueuePendingMessage({ conversationId: "c1", text });
  // The live echo takes "one" and the loaded page below takes "two", so only "three" is left
  // waiting.
  follow(userMessage("1", "one"));
  const page = { events: [userMessage("2", "two")], nextPageId: null, afterSeq: null };
  runHistoryEffects("c1", { ...page, hasMore: false });
  expect(getPending()).toEqual(["three"]);

  enqueuePendingMessage({ conversationId: "task-1", text: "first" });
  // No event of this page says "first". It goes because more history exists, while "three" stays,
  // as it belongs to c1.
  runHistoryEffects("task-1", { ...page, hasMore: true });
  expect(getPending()).toEqual(["three"]);
});

test("the planning conversation tells of its plan and its costs, and only of new errors", () => {
  const readPlan = vi.fn<(path: string | undefined, planningConversationId: string) => void>();
  const plan = (isReplay: boolean, ...events: ConversationEvent[]) => {
    const planner = { planningConversation: { id: "p1" }, planningConversationId: "p1" };
    const context = { conversationId: "c1", ...planner, isReplay, readPlan, queryClient };
    for (const each of events) runPlanningEventEffects(each, context);
  };
  const edit = (path: string) => observation(path, { kind: "PlanningFileEditorObservation", path });
  // As a replay, the failure must not be shown. Of the three edits, notes.md is not a plan, the
  // absolute path is passed on as it is, and the relative PLAN.md becomes undefined.
  plan(true, failure, edit("/w/notes.md"), edit("/w/.agents_tmp/PLAN.md"), edit("PLAN.md"));
  expect(useErrorMessageStore.getState().errorMessage).toBeNull();
  expect(readPlan.mock.calls).toEqual([
    ["/w/.agents_tmp/PLAN.md", "p1"],
    [undefined, "p1"],
  ]);

  // The same failure is shown once it arrives live. Even empty stats are stored, under the
  // planning conversation's id rather than c1.
  plan(false, failure, update("stats", { usage_to_metrics: {} }));
  expect(useErrorMessageStore.getState().errorMessage).toBe("No credit left");
  expect(useMetricsStore.getState().sourceConversationId).toBe("p1");
});

test("a secret that was asked for before the page could follow is still asked for, until it is answered", async () => {
  const store = useEventStore.getState();
  const requests = () => usePendingSecretRequestStore.getState().requests;
  const load = (...events: ConversationEvent[]) => {
    // Each load starts from an empty store, so the second case doesn't see the answer from the
    // first.
    store.clearEventsForConversation("c1");
    store.addEvents(events);
    runHistoryEffects("c1", { events, hasMore: false, nextPageId: null, afterSeq: null });
  };
  const asked = action("request_secret", { kind: "ClientToolAction", name: "KEY", reason: "why" });
  const ofPlanner = { isFromPlanningAgent: true };
  // The last message begins with the marker of a secret request's result, which closes the call
  // before it.
  const answered = [userMessage("1", "Start"), asked, userMessage("2", "[secret-request] {}")];
  load(...answered, { ...asked, id: "3", ...ofPlanner });
  // Requests are queued asynchronously, so an empty list proves something only after some time has
  // passed. Both the answered request and the planner's own must stay out.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(requests()).toEqual([]);
  // A user message that belongs to the planning agent doesn't answer the main agent's request, so
  // the request stays open.
  load(userMessage("1", "Start"), asked, { ...userMessage("2", "Plan"), ...ofPlanner });
  await vi.waitFor(() => expect(requests()).toMatchObject([{ conversationId: "c1", name: "KEY" }]));
});
