/*
 * Writes each message twice: with colours to the terminal, and without them to the log file, where
 * escape codes would only disturb.
 */
import { fileLog } from "../logger.ts";

/** Colours of the terminal; every coloured piece ends with `reset`. */
export const c = {
  reset: "\u001b[0m",
  bold: "\u001b[1m",
  dim: "\u001b[2m",
  red: "\u001b[31m",
  green: "\u001b[32m",
  yellow: "\u001b[33m",
  blue: "\u001b[34m",
  magenta: "\u001b[35m",
  cyan: "\u001b[36m",
};

export function logService(name: string, message: string, color = c.reset): void {
  // Positions 11 to 18 of the ISO text are the time of day, such as 12:34:56, in UTC and not in
  // local time.
  const time = new Date().toISOString().slice(11, 19);
  console.log(`${c.dim}${time}${c.reset} ${color}[${name}]${c.reset} ${message}`);
  fileLog("info", `[${name}] ${message}`);
}

export function logStep(step: string, message: string): void {
  console.log(`${c.cyan}[${step}]${c.reset} ${message}`);
  fileLog("info", `[${step}] ${message}`);
}

export function logSuccess(message: string): void {
  console.log(`${c.green}✓${c.reset} ${message}`);
  fileLog("info", `✓ ${message}`);
}

/**
 * The only one of these that writes to the error stream.
 */
export function logError(message: string): void {
  console.error(`${c.red}✗${c.reset} ${message}`);
  fileLog("error", `✗ ${message}`);
}
