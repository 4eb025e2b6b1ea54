import type { QueryClient, QueryKey } from "@tanstack/react-query";

/** One answer that never comes must not hold up the rest for good. */
const LONGEST_WAIT_MS = 5000;

let lastTask: Promise<unknown> = Promise.resolve();

/**
 * For many small questions that nobody waits for: one at a time, and each only once the page has the
 * answers to all others. `queryKey` is what their own keys begin with.
 */
export function runInTurn<Answer>(
  client: QueryClient,
  queryKey: QueryKey,
  signal: AbortSignal,
  task: () => Promise<Answer>,
): Promise<Answer> {
  const answer = lastTask.then(async () => {
    signal.throwIfAborted();
    await waitForOthers(client, queryKey);
    signal.throwIfAborted();
    return task();
  });
  lastTask = answer.catch(() => {});
  return answer;
}

async function waitForOthers(client: QueryClient, [kind]: QueryKey): Promise<void> {
  const isBusy = () => client.isFetching({ predicate: (query) => query.queryKey[0] !== kind }) > 0;
  if (!isBusy()) return;
  let stop = () => {};
  await new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, LONGEST_WAIT_MS);
    const unsubscribe = client.getQueryCache().subscribe(() => {
      if (!isBusy()) resolve();
    });
    stop = () => {
      clearTimeout(timer);
      unsubscribe();
    };
  });
  stop();
}
