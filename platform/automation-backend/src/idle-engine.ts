import type { RunEngine } from "./run-engine.ts";
import type { Store } from "./store/open-store.ts";

/** Leaves every run PENDING until it is cancelled. */
export const openIdleEngine = (store: Store): RunEngine => ({
  routes: [],
  start: () => {},
  cancel: async (runId) => store.runs.end(runId, "CANCELLED"),
  close: async () => {},
});
