import type { Run } from "../store/run.ts";

type Waiting = Pick<Run, "id" | "automationId">;

/**
 * Says whose turn it is. A thousand events for one automation hold up no other one: the next is always
 * of the automation that has the fewest at work.
 */
export function openWaitingRuns() {
  /** By automation, in the order in which these came to wait. */
  const queues = new Map<string, string[]>();

  function remove({ id, automationId }: Waiting): void {
    const queue = queues.get(automationId) ?? [];
    const place = queue.indexOf(id);
    if (place === -1) return;
    queue.splice(place, 1);
    if (queue.length === 0) queues.delete(automationId);
  }

  return {
    add({ id, automationId }: Waiting, { isUrgent }: { isUrgent: boolean }): void {
      const queue = queues.get(automationId) ?? [];
      if (isUrgent) queue.unshift(id);
      else queue.push(id);
      queues.set(automationId, queue);
    },
    remove,
    /** Takes out the next one, given the automations that are at work, one for each of their runs. */
    next(atWork: string[]): Waiting | null {
      const busy = (automationId: string) => atWork.filter((id) => id === automationId).length;
      const [automationId] = [...queues.keys()].sort((a, b) => busy(a) - busy(b));
      const id = automationId && queues.get(automationId)?.[0];
      if (!id) return null;
      const run = { id, automationId };
      remove(run);
      return run;
    },
  };
}
