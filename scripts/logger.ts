import { appendFileSync, chmodSync, mkdirSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { resolveStateDirectory } from "./stack/state-directory.ts";

type Level = "debug" | "info" | "warn" | "error";
type WriteLine = (level: Level, message: string) => void;

const DAYS_KEPT = 7;
const DAY = 24 * 60 * 60 * 1000;
const FILE_NAME = /^agent-tavrel\.(\d{4}-\d{2}-\d{2})\.log$/;

// eslint-disable-next-line no-control-regex -- control sequences are what it looks for.
const CONTROL_SEQUENCE = /\u001b\[[\d;?]*[ -/]*[@-~]/g;

export function stripAnsi(text: unknown): string {
  return String(text).replace(CONTROL_SEQUENCE, "");
}

/** The local time as [YYYY-MM-DD, HH:mm:ss]. */
function localTime(time: number): [string, string] {
  const shifted = new Date(time - new Date(time).getTimezoneOffset() * 60_000).toISOString();
  return [shifted.slice(0, 10), shifted.slice(11, 19)];
}

/** Writes one file a day below the directory and removes those older than a week. */
export function openDailyLog(directory: string, now = Date.now): WriteLine {
  mkdirSync(directory, { recursive: true, mode: 0o700 });
  // Earlier versions let every account of the machine read what they wrote.
  chmodSync(directory, 0o700);
  let currentDay = "";

  const removeOldFiles = () => {
    const [oldestDay] = localTime(now() - DAYS_KEPT * DAY);
    for (const name of readdirSync(directory)) {
      const day = FILE_NAME.exec(name)?.[1];
      if (day && day < oldestDay) rmSync(join(directory, name), { force: true });
    }
  };

  return (level, message) => {
    const [day, time] = localTime(now());
    if (day !== currentDay) {
      currentDay = day;
      removeOldFiles();
    }
    const line = `${day} ${time} [${level.toUpperCase().padEnd(5)}] ${stripAnsi(message)}\n`;
    appendFileSync(join(directory, `agent-tavrel.${day}.log`), line, { mode: 0o600 });
  };
}

let writeLine: WriteLine | undefined;

function openStackLog(): WriteLine {
  try {
    return openDailyLog(join(resolveStateDirectory(), "logs"));
  } catch {
    return () => {};
  }
}

/** Writes to the stack's daily log file. Best effort: a full disk must not stop the stack. */
export function fileLog(level: Level, message: string): void {
  writeLine ??= openStackLog();
  try {
    writeLine(level, message);
  } catch {
    // The terminal has the line too.
  }
}
