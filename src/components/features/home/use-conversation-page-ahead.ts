import { type ReactNode, useEffect, useState } from "react";

export type LoadPage = () => Promise<ReactNode>;

const IDLE_AT_LAST_MS = 2000;

/** Returns what undoes it. */
function whenIdle(run: () => void): () => void {
  // Safari doesn't tell when it is idle.
  if (!("requestIdleCallback" in window)) {
    const timer = setTimeout(run, IDLE_AT_LAST_MS);
    return () => clearTimeout(timer);
  }
  const request = requestIdleCallback(run, { timeout: IDLE_AT_LAST_MS });
  return () => cancelIdleCallback(request);
}

/** The page that comes next, loaded while the user still writes. Null until it is there. */
export function useConversationPageAhead(load: LoadPage): ReactNode {
  const [page, setPage] = useState<ReactNode>(null);
  useEffect(
    () =>
      whenIdle(() => {
        // Whoever goes there without it tries again, and hears of a failure.
        load().then(setPage, () => {});
      }),
    [load],
  );
  return page;
}
