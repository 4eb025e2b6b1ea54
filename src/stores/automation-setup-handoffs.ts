import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { isRecord } from "#/utils/data/is-record.ts";

const KEY = "velquin-automation-setup-handoffs";

function read(): Record<string, unknown> {
  const marks = parseStoredJson(readBrowserStorage("sessionStorage", KEY));
  return isRecord(marks) ? marks : {};
}

/** Remembers that this tab has given a conversation to an agent that sets up an automation. */
export function markAutomationSetupHandoff(id: string): void {
  const marked = Object.entries(read()).filter(([, isMarked]) => isMarked === true);
  const marks = { ...Object.fromEntries(marked), [id]: true };
  writeBrowserStorage("sessionStorage", KEY, JSON.stringify(marks));
}

/** Known before the conversation's own tags are. */
export const isAutomationSetupHandedOff = (id: string): boolean => getOwn(read(), id) === true;
