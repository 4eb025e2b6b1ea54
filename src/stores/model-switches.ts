import {
  getStoredConversationMetadata,
  mergeStoredConversationMetadata,
} from "#/api/conversation-metadata-store.ts";
import type { UiEvent } from "#/types/conversation-event.ts";
import { isModelSwitchAnchor } from "#/utils/conversations/chat-visibility.ts";
import {
  isClassifyAndSwitchLLMObservation,
  isSwitchLLMObservation,
} from "#/utils/conversations/event-guards.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { useEventStore } from "./event-store.ts";
import { useModelStore, type ModelSwitchOptions, type RecordedModelSwitch } from "./model-store.ts";

/** The last event that a note can follow now. */
export function getLatestVisibleEventId(): string | null {
  const anchor = useEventStore.getState().uiEvents.findLast(isModelSwitchAnchor);
  return anchor ? String(anchor.id) : null;
}

export function recordModelSwitch(
  conversationId: string,
  profileName: string,
  anchorEventId: string | null = getLatestVisibleEventId(),
  options?: ModelSwitchOptions,
): void {
  useModelStore.getState().recordSwitch(conversationId, anchorEventId, profileName, options);
}

/** Also remembered in this browser, with its time: a reload finds it newer than the history. */
export function setActiveLlmProfile(
  conversationId: string,
  profileName: string,
  stamped_at = new Date().toISOString(),
): void {
  useModelStore.getState().setActiveProfile(conversationId, profileName);
  mergeStoredConversationMetadata(conversationId, { active_profile: profileName, stamped_at });
}

/**
 * The switch that an event tells of, by the agent or by the router for it. Its id is the same
 * whether the event comes live or with the history. The planning agent has a model of its own.
 */
export function readModelSwitch(event: UiEvent): Omit<RecordedModelSwitch, "anchorEventId"> | null {
  if (event.isFromPlanningAgent) return null;
  const isRouted = isClassifyAndSwitchLLMObservation(event);
  if (!isRouted && !isSwitchLLMObservation(event)) return null;
  const { is_error, profile_name, reason, model, chosen_class } = event.observation;
  const profileName = isRouted ? model : profile_name;
  const why = isRouted ? chosen_class : reason;
  if (is_error || !isFilledText(profileName)) return null;
  return {
    id: `${isRouted ? "history-classify-switch" : "history-switch"}:${event.id}`,
    initiator: isRouted ? "router" : "agent",
    profileName,
    reason: isFilledText(why) ? why : undefined,
  };
}

/** Notes down the switches of loaded events, and goes on with the model of the last one. */
export function seedModelSwitchesFromHistory(
  conversationId: string,
  events: Iterable<UiEvent>,
): void {
  const switches: RecordedModelSwitch[] = [];
  let anchorEventId: string | null = null;
  let lastSwitch: { profileName: string; timestamp: string } | null = null;
  for (const event of events) {
    if (isModelSwitchAnchor(event)) anchorEventId = String(event.id);
    const recorded = readModelSwitch(event);
    if (recorded) {
      switches.push({ ...recorded, anchorEventId });
      lastSwitch = { profileName: recorded.profileName, timestamp: event.timestamp };
    }
  }
  if (!lastSwitch) return;
  useModelStore.getState().seedSwitches(conversationId, switches);

  const { active_profile, stamped_at } = getStoredConversationMetadata(conversationId) ?? {};
  const stamp = active_profile ? stamped_at : undefined;
  const { profileName, timestamp } = lastSwitch;
  // The user may have chosen another model since.
  if (!stamp || Date.parse(timestamp) > Date.parse(stamp)) {
    setActiveLlmProfile(conversationId, profileName, timestamp);
  }
}
