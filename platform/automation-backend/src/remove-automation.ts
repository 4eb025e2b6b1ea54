import type { RunEngine } from "./run-engine.ts";
import type { Store } from "./store/open-store.ts";

/** With its runs. One that is active is cancelled. */
export async function removeAutomation(
  { store, engine }: { store: Store; engine: RunEngine },
  id: string,
): Promise<void> {
  await Promise.all(store.runs.activeOf(id).map((run) => engine.cancel(run.id)));
  store.automations.remove(id);
}
