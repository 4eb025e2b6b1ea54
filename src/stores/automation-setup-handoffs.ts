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

function write(id: string, isMarked: boolean): void {
  const others = Object.entries(read()).filter(([other, mark]) => mark === true && other !== id);
  const marks = { ...Object.fromEntries(others), ...(isMarked && { [id]: true }) };
  writeBrowserStorage("sessionStorage", KEY, JSON.stringify(marks));
}

/** Remembers that this tab has given a conversation to an agent that sets up an automation. */
export const markAutomationSetupHandoff = (id: string): void => write(id, true);
/** The automation is there. */
export const unmarkAutomationSetupHandoff = (id: string): void => write(id, false);

/** Known before the conversation's own tags are. */
export const isAutomationSetupHandedOff = (id: string): boolean => getOwn(read(), id) === true;
