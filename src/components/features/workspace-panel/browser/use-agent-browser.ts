/*
 * Derives the address and the picture of the agent's browser from the events in the store. Each
 * has a reader that returns an empty string for an event that does not tell it, and a finder built
 * on that reader looks for the newest event that does. The hook then reads the value out of the
 * event found.
 */
import { useEventStore } from "#/stores/event-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import {
  isBrowserNavigateAction,
  isBrowserObservation,
} from "#/utils/conversations/event-guards.ts";
import { readText } from "#/utils/conversations/tool-record.ts";
import { createNewestFinder } from "#/utils/data/newest-finder.ts";

function readAddress(event: ConversationEvent): string {
  if (isBrowserNavigateAction(event)) return readText(event.action.url);
  // Clicks lead on, too, and only their outcome says where.
  return isBrowserObservation(event) ? readText(event.observation.url) : "";
}

const readPicture = (event: ConversationEvent): string =>
  isBrowserObservation(event) ? readText(event.observation.screenshot_data) : "";

const createFinder = (read: (event: ConversationEvent) => string) =>
  createNewestFinder((event: ConversationEvent): event is ConversationEvent => read(event) !== "");

const findAddress = createFinder(readAddress);
const findPicture = createFinder(readPicture);

/** Where the agent's browser is and what it showed last, as far as the conversation is loaded. */
export function useAgentBrowser(): { url: string; screenshotSrc: string } {
  // Selects the event itself and not a new object, so events that leave the newest match unchanged
  // do not render the component again.
  const addressed = useEventStore((store) => findAddress(store.events));
  const pictured = useEventStore((store) => findPicture(store.events));
  const picture = pictured ? readPicture(pictured) : "";
  return {
    url: addressed ? readAddress(addressed) : "",
    screenshotSrc:
      picture === "" || picture.startsWith("data:") ? picture : `data:image/png;base64,${picture}`,
  };
}
