import { c } from "./launcher-log.ts";

type LogRecord = { levelname?: string; message?: string; filename?: string; lineno?: number };

const LEVEL_COLORS: Record<string, string> = {
  DEBUG: c.dim,
  WARNING: c.yellow,
  ERROR: c.red,
  CRITICAL: c.red,
};

/** Turns one of the agent server's JSON log records into a terminal line; null for anything else. */
export function parseAgentServerLogLine(line: string): { text: string; color: string } | null {
  let record: LogRecord | null;
  try {
    record = JSON.parse(line) as LogRecord | null;
  } catch {
    return null;
  }
  const { levelname, message, filename, lineno } = record ?? {};
  if (typeof levelname !== "string" || !levelname || message === undefined) return null;
  const origin = filename && lineno ? `  ${filename}:${lineno}` : "";
  return {
    text: `${levelname.padEnd(8)} ${message}${origin}`,
    color: LEVEL_COLORS[levelname] ?? c.blue,
  };
}
