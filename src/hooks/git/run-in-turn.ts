import type { QueryClient, QueryKey } from "@tanstack/react-query";

/** One answer that never comes must not hold up the rest for good. */
const LONGEST_WAIT_MS = 5000;

const waiting: { isUrgent: boolean; begin: () => void }[] = [];
let isTaken = false;

async function takeTurn(isUrgent: boolean): Promise<void> {
  if (isTaken) await new Promise<void>((begin) => waiting.push({ isUrgent, begin }));
  isTaken = true;
}

function endTurn(): void {
  const urgent = waiting.findIndex(({ isUrgent }) => isUrgent);
  const [next] = waiting.splice(Math.max(urgent, 0), 1);
  isTaken = next !== undefined;
  next?.begin();
}

type Question<Answer> = {
  /** What the keys of all these questions begin with. */
  queryKey: QueryKey;
  signal: AbortSignal;
  /** Comes before those that only bring an answer up to date. */
  isUrgent: boolean;
  ask: () => Promise<Answer>;
};

/**
 * For many small questions that nobody waits for: one at a time, and each only once the page has the
 * answers to all others.
 */
export async function runInTurn<Answer>(
  client: QueryClient,
  { queryKey, signal, isUrgent, ask }: Question<Answer>,
): Promise<Answer> {
  await takeTurn(isUrgent);
  try {
    signal.throwIfAborted();
    await waitForOthers(client, queryKey);
    signal.throwIfAborted();
    return await ask();
  } finally {
    endTurn();
  }
}

async function waitForOthers(client: QueryClient, [kind]: QueryKey): Promise<void> {
  const isBusy = () => client.isFetching({ predicate: (query) => query.queryKey[0] !== kind }) > 0;
  if (!isBusy()) return;
  await new Promise<void>((resolve) => {
    const timer = setTimeout(stop, LONGEST_WAIT_MS);
    const unsubscribe = client.getQueryCache().subscribe(() => {
      if (!isBusy()) stop();
    });
    function stop() {
      clearTimeout(timer);
      unsubscribe();
      resolve();
    }
  });
}
