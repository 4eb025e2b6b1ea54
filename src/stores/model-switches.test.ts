// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import {
  getStoredConversationMetadata,
  mergeStoredConversationMetadata,
} from "#/api/conversation-metadata-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { useEventStore } from "./event-store.ts";
import { useModelStore } from "./model-store.ts";
import {
  readModelSwitch,
  recordModelSwitch,
  seedModelSwitchesFromHistory,
} from "./model-switches.ts";

/**
 * Takes one digit, since a zero stands before it: 4 gives 00:00:04.
 */
const at = (second: number) => `2026-01-01T00:00:0${second}.000Z`;
const message = (id: string, second: number) =>
  ({
    id,
    timestamp: at(second),
    source: "user",
    llm_message: { role: "user", content: [{ type: "text", text: id }] },
  }) as unknown as ConversationEvent;
const observation = (id: string, second: number, fields: Record<string, unknown>) =>
  ({
    id,
    timestamp: at(second),
    source: "environment",
    action_id: `call of ${id}`,
    observation: fields,
  }) as unknown as ConversationEvent;

const agentSwitch = observation("one", 2, {
  kind: "SwitchLLMObservation",
  profile_name: "fast",
  reason: "Easy",
});
const routerSwitch = observation("two", 4, {
  kind: "ClassifyAndSwitchLLMObservation",
  model: "large",
  chosen_class: "hard",
});
/**
 * Later than the router's switch at second 4, so "broken" would end up as the active profile if
 * failures counted.
 */
const failedSwitch = observation("three", 5, {
  kind: "SwitchLLMObservation",
  profile_name: "broken",
  is_error: true,
});
/**
 * Comes last in the history, so it would make "fast" the active profile again if the planning
 * agent's switches weren't skipped.
 */
const plannersSwitch = { ...agentSwitch, id: "four", isFromPlanningAgent: true };
const history = [
  message("hello", 1),
  agentSwitch,
  message("more", 3),
  routerSwitch,
  failedSwitch,
  plannersSwitch,
];

const getEntries = () => useModelStore.getState().entriesByConversation.c ?? [];
const getActive = () => useModelStore.getState().activeProfileByConversation.c;

// The stores live as long as the module, and a choice stored by one test would decide in the next
// whether the history's switch wins.
beforeEach(() => {
  localStorage.clear();
  useModelStore.getState().clearAll();
  useEventStore.getState().clearEventsForConversation("c");
});

test("a switch is noted once at its place, seen live or in the history", () => {
  // Loads only "hello" and "one", so that "one" is the latest event that a note can follow when
  // the switch is recorded live.
  useEventStore.getState().addEvents(history.slice(0, 2));
  const { profileName = "", ...live } = readModelSwitch(agentSwitch) ?? {};
  // Undefined makes recordModelSwitch look up the anchor itself; null would be kept as no anchor.
  // The id in live is the one that the history yields, so seeding finds it known.
  recordModelSwitch("c", profileName, undefined, live);
  seedModelSwitchesFromHistory("c", history);
  seedModelSwitchesFromHistory("c", history);

  expect(getEntries()).toEqual([
    {
      id: "history-switch:one",
      anchorEventId: "one",
      profiles: [],
      switchedTo: "fast",
      initiator: "agent",
      reason: "Easy",
    },
    {
      id: "history-classify-switch:two",
      anchorEventId: "two",
      profiles: [],
      switchedTo: "large",
      initiator: "router",
      reason: "hard",
    },
  ]);
  // Recording live set "fast" without storing a time, so the history's last valid switch takes
  // over, stamped with its own second 4 and not with the present.
  expect(getActive()).toBe("large");
  expect(getStoredConversationMetadata("c")).toMatchObject({
    active_profile: "large",
    stamped_at: at(4),
  });
});

// The switch to compare with is the router's at second 4: it beats a choice of second 3 and yields
// to one of second 5. A stamp without a profile is ignored, however late.
test.each([
  ["an earlier choice", { active_profile: "mine", stamped_at: at(3) }, "large"],
  ["a later choice", { active_profile: "mine", stamped_at: at(5) }, undefined],
  ["a time without a choice", { stamped_at: at(5) }, "large"],
])("the history's last switch against %s", (_name, stored, expected) => {
  mergeStoredConversationMetadata("c", stored);
  seedModelSwitchesFromHistory("c", history);
  // Undefined for the later choice, because seeding leaves the model store alone then and doesn't
  // copy the stored profile into it.
  expect(getActive()).toBe(expected);
});

test("a conversation forgets its profile without those of others", () => {
  recordModelSwitch("c", "mine", null);
  recordModelSwitch("d", "other", null);
  useModelStore.getState().clearActiveProfile("c");
  expect(useModelStore.getState().activeProfileByConversation).toEqual({ d: "other" });
  // The note stays, since clearActiveProfile touches the profile alone.
  expect(getEntries()).toMatchObject([{ switchedTo: "mine", initiator: "user" }]);
});
