/*
 * Turns runs into flat records and writes them as CSV or JSON. Both formats start from the same
 * record, in which absent values are null and a blank phase counts as absent; JSON keeps the nulls
 * and the nested trigger, while CSV makes them empty fields and JSON text.
 */
import type { Automation, AutomationRun } from "#/types/automation.ts";
import { buildAbsoluteAppUrl } from "#/utils/browser/base-path.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

export type ActivityLogFormat = "json" | "csv";

function getDurationSeconds({ started_at, completed_at }: AutomationRun): number | null {
  // A run that has not started or not ended has no duration; null keeps it apart from 0.
  if (!started_at || !completed_at) return null;
  return (Date.parse(completed_at) - Date.parse(started_at)) / 1000;
}

/** `origin` is where the page is served: the file leaves it. */
export const toActivityLogRecord = (
  automation: Automation,
  run: AutomationRun,
  origin: string,
) => ({
  run_id: run.id,
  automation_id: automation.id,
  automation_name: automation.name,
  trigger: automation.trigger,
  start_time: run.started_at || null,
  end_time: run.completed_at ?? null,
  duration_seconds: getDurationSeconds(run),
  status: run.status,
  conversation_id: run.conversation_id ?? null,
  conversation_url: run.conversation_id
    ? buildAbsoluteAppUrl(`/conversations/${encodePathSegment(run.conversation_id)}`, origin)
    : null,
  error: run.error_detail ?? null,
  cost: run.cost ?? null,
  phase: run.current_phase?.trim() || null,
});

type ActivityLogRecord = ReturnType<typeof toActivityLogRecord>;

/**
 * Sets the header and the order of the fields. The satisfies clause rejects unknown names, but a
 * new field of the record has to be added here by hand.
 */
const COLUMNS = [
  "run_id",
  "automation_id",
  "automation_name",
  "trigger",
  "start_time",
  "end_time",
  "duration_seconds",
  "status",
  "conversation_id",
  "conversation_url",
  "error",
  "cost",
  "phase",
] as const satisfies (keyof ActivityLogRecord)[];

/**
 * Quotes only where a comma, quote or line break demands it: a "b" becomes "a ""b""".
 */
const escapeCsvField = (text: string): string =>
  /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;

function toCsvField(value: ActivityLogRecord[keyof ActivityLogRecord]): string {
  if (value === null) return "";
  return escapeCsvField(typeof value === "object" ? JSON.stringify(value) : String(value));
}

/**
 * Every line ends with a newline, the last one too, and without records just the header remains.
 */
export const toActivityLogCsv = (records: readonly ActivityLogRecord[]): string =>
  [COLUMNS, ...records.map((record) => COLUMNS.map((name) => toCsvField(record[name])))]
    .map((fields) => `${fields.join(",")}\n`)
    .join("");

export const toActivityLogJson = (records: readonly ActivityLogRecord[]): string =>
  `${JSON.stringify({ runs: records, total: records.length }, null, 2)}\n`;
