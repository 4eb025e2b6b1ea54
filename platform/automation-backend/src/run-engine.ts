import type { Route } from "../../server-kit/src/http/route.ts";

/**
 * Does what the stored runs ask for. When it opens it takes up those that are active, as after a
 * restart.
 */
export type RunEngine = {
  /** Where scripts report how they have ended. */
  routes: Route[];
  /** Takes up a run that is stored as PENDING, as soon as there is room for one more. */
  start(runId: string): void;
  /** Ends a run as CANCELLED, with its conversation or command. False when it had ended already. */
  cancel(runId: string): Promise<boolean>;
  /** Lets go of everything. What runs on the agent server goes on there, and is found again. */
  close(): Promise<void>;
};
