import { randomUUID } from "node:crypto";
import { statSync } from "node:fs";
import { basename } from "node:path";
import type { ConversationEvent } from "@velquin/agent-server-client";
import { appendFileSync, open, truncateSync } from "../../../server-kit/src/files/patient-files.ts";
import { hasCode } from "../../../server-kit/src/has-code.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import type { NewEvent } from "../agent/agent-session.ts";
import { firstAt } from "./first-at.ts";
import { writeDown } from "./write-down.ts";

export type EventLog = {
  /** In the order of their numbers, which are their places here. */
  readonly events: readonly ConversationEvent[];
  numberOf(eventId: string): number | undefined;
  /** The same events in the order of their times, which is nearly always the same one. */
  readonly byTime: readonly ConversationEvent[];
  /**
   * Returns once the event is in the file, which then outlives this process. Each gets a time later
   * than all before it, because the page puts events in the order of their times.
   */
  append(event: NewEvent & { timestamp?: string }): ConversationEvent;
};

const LINE_FEED = 10;

/** A file with one event a line, to which is only ever appended. */
export async function openEventLog(path: string): Promise<EventLog> {
  const { events, size: sizeAtStart } = await readEvents(path);
  const numbers = new Map<string, number>();
  const byTime: ConversationEvent[] = [];
  let size = sizeAtStart;
  let hasFailed = false;
  let latest = 0;

  const take = (event: ConversationEvent, number: number) => {
    if (!numbers.has(event.id)) numbers.set(event.id, number);
    latest = Math.max(latest, Date.parse(event.timestamp) || 0);
    const isLast = (byTime.at(-1)?.timestamp ?? "") <= event.timestamp;
    // The smallest text after the event's time finds the place behind those of the same time.
    byTime.splice(isLast ? byTime.length : firstAt(byTime, `${event.timestamp}\0`), 0, event);
  };
  events.forEach(take);

  return {
    events,
    byTime,
    numberOf: (eventId) => numbers.get(eventId),
    append(event) {
      const {
        id = randomUUID(),
        timestamp = new Date(Math.max(Date.now(), latest + 1)).toISOString(),
        ...fields
      } = event;
      const stored = { id, timestamp, ...fields } as ConversationEvent;
      const line = Buffer.from(`${JSON.stringify(stored)}\n`);
      // A full disk may have taken half of the last line, which this one would continue.
      if (hasFailed && statSync(path).size > size) truncateSync(path, size);
      hasFailed = true;
      writeDown(() => appendFileSync(path, line));
      hasFailed = false;
      size += line.length;
      take(stored, events.push(stored) - 1);
      return stored;
    },
  };
}

async function readEvents(path: string): Promise<{ events: ConversationEvent[]; size: number }> {
  const events: ConversationEvent[] = [];
  let size = 0;
  let unread = Buffer.alloc(0);
  try {
    const file = await open(path);
    for await (const chunk of file.createReadStream({ highWaterMark: 1 << 20 })) {
      unread = Buffer.concat([unread, chunk as Buffer]);
      let start = 0;
      for (let end; (end = unread.indexOf(LINE_FEED, start)) !== -1; start = end + 1) {
        events.push(parseEvent(unread.toString("utf8", start, end), events.length));
      }
      size += start;
      unread = unread.subarray(start);
    }
  } catch (error) {
    if (!hasCode(error, "ENOENT")) throw error;
    throw damagedHistory(`Missing event file: ${basename(path)}`);
  }
  // The process has died while it wrote this line, so nobody has seen the event.
  if (unread.length > 0) truncateSync(path, size);
  return { events, size };
}

function parseEvent(line: string, number: number): ConversationEvent {
  try {
    return JSON.parse(line);
  } catch {
    throw damagedHistory(`1 validation error for Event ${number}: Invalid JSON`);
  }
}

/** The page recognises these two texts, and shows them without asking again. */
function damagedHistory(exception: string): ApiError {
  return new ApiError(500, exception, { detail: "Internal Server Error", exception });
}
