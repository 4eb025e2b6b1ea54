/** What the page shows of an agent, derived from the server's execution status. */
export const AgentState = {
  LOADING: "loading",
  INIT: "init",
  RUNNING: "running",
  AWAITING_USER_INPUT: "awaiting_user_input",
  PAUSED: "paused",
  STOPPED: "stopped",
  FINISHED: "finished",
  REJECTED: "rejected",
  ERROR: "error",
  RATE_LIMITED: "rate_limited",
  AWAITING_USER_CONFIRMATION: "awaiting_user_confirmation",
  USER_CONFIRMED: "user_confirmed",
  USER_REJECTED: "user_rejected",
} as const;
export type AgentState = (typeof AgentState)[keyof typeof AgentState];
