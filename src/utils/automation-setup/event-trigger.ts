import type { EventTrigger } from "#/types/automation.ts";
import { parseStoredJson } from "#/utils/browser/browser-storage.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { EVENT_SOURCE_GUIDES } from "#/utils/automations/automation-event-sources.ts";

export const DEFAULT_EVENT_SOURCE = "github";
export const DEFAULT_EVENT_KEY = "issue_comment.created";

/** The distinct parts that hold something. */
export const splitUniqueList = (text: string, separator: string | RegExp): string[] => [
  ...new Set(
    text
      .split(separator)
      .map((part) => part.trim())
      .filter(Boolean),
  ),
];
export const splitCommaList = (text: string): string[] => splitUniqueList(text, ",");

export function buildEventTrigger(
  source: string,
  keys: string,
  filter: string,
  /** What an existing trigger holds beyond the form. */
  others: Record<string, unknown> = {},
): EventTrigger {
  const [key = "", ...more] = splitCommaList(keys);
  return {
    ...others,
    type: "event",
    source,
    on: key && more.length === 0 ? key : splitCommaList(keys),
    ...(filter.trim() && { filter }),
  };
}

/** An event to try an automation with. */
export function buildSampleEventPayload(source = DEFAULT_EVENT_SOURCE, key?: string): string {
  const guide = EVENT_SOURCE_GUIDES.get(source);
  const payload = guide?.samplePayload(key ?? "") ?? {
    source: source || DEFAULT_EVENT_SOURCE,
    event: key,
    action: "test",
  };
  return `${JSON.stringify(payload, null, 2)}\n`;
}

export function parseEventPayload(text: string): Record<string, unknown> | null {
  const payload = parseStoredJson(text.trim());
  return isRecord(payload) ? payload : null;
}
