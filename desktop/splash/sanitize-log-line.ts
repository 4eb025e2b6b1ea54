import { stripAnsi } from "../../scripts/logger.ts";

/** A line as a terminal would show it in the end: uncoloured, and the last state of a progress bar. */
export function sanitizeLogLine(line: unknown): string {
  const states = stripAnsi(line ?? "").split("\r");
  return states.map((state) => state.trim()).findLast(Boolean) ?? "";
}
