const lastTasks = new Map<string, Promise<unknown>>();

/**
 * Runs the tasks of one key one after another, in the order of the calls, whether or not they fail. The
 * tasks of this browser's other windows take their turns too, where it has locks: on secure pages.
 */
export function runInTurn<Result>(key: string, task: () => Promise<Result>): Promise<Result> {
  const locks = globalThis.navigator?.locks as LockManager | undefined;
  if (locks) return locks.request(key, task);
  const previous = lastTasks.get(key) ?? Promise.resolve();
  const current = previous.then(task, task);
  lastTasks.set(key, current);
  const leave = () => {
    if (lastTasks.get(key) === current) lastTasks.delete(key);
  };
  current.then(leave, leave);
  return current;
}
