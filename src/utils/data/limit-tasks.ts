/** Returns what runs tasks, at most so many at once. The others wait, in the order of the calls. */
export function limitTasks(maximum: number) {
  const waiting: (() => void)[] = [];
  let running = 0;
  return async function run<Result>(task: () => Promise<Result>): Promise<Result> {
    if (running < maximum) running += 1;
    // Whoever ends hands his place on.
    else await new Promise<void>((resolve) => waiting.push(resolve));
    try {
      return await task();
    } finally {
      const startNext = waiting.shift();
      if (startNext) startNext();
      else running -= 1;
    }
  };
}
