export const SESSION_STATUS_READY = "SESSION_STATUS_READY";
/** By hand, or by the provider after some time without traffic. */
export const SESSION_STATUS_PAUSED = "SESSION_STATUS_PAUSED";

const TERMINAL_STATUSES = [
  "SESSION_STATUS_DESTROYING",
  "SESSION_STATUS_DESTROYED",
  "SESSION_STATUS_FAILED",
];

/** A status that is neither of these is on its way to "ready". */
export const isTerminalSessionStatus = (status: string | undefined): boolean =>
  TERMINAL_STATUSES.includes(status ?? "");
