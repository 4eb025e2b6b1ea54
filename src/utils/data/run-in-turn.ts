const lastTasks = new Map<string, Promise<unknown>>();

/** Runs the tasks of one key one after another, in the order of the calls, whether or not they fail. */
export function runInTurn<Result>(key: string, task: () => Promise<Result>): Promise<Result> {
  const previous = lastTasks.get(key) ?? Promise.resolve();
  const current = previous.then(task, task);
  lastTasks.set(key, current);
  const leave = () => {
    if (lastTasks.get(key) === current) lastTasks.delete(key);
  };
  current.then(leave, leave);
  return current;
}
