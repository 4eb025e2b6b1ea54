import { type ComponentType, type ReactNode, useEffect, useState } from "react";
import { queryClient } from "#/query-client-config.ts";

/** An answer that takes longer has other reasons than the line. */
const LONGEST_WAIT_FOR_DATA_MS = 5000;
const CHECK_EACH_MS = 50;

/** What the user waits for, and whose code isn't there yet. */
const missingContents = new Set<object>();
/** Since when nothing of that is missing, as far as anybody has looked. */
let completeSince: number | undefined;

/** Whether the page has asked for something that it has neither got nor failed to get. */
const isWaitingForData = () =>
  queryClient.isFetching({
    predicate: ({ state }) => state.data === undefined && state.fetchFailureCount === 0,
  }) > 0;

function canPageBeUsed(): boolean {
  if (missingContents.size > 0) return false;
  completeSince ??= performance.now();
  return performance.now() > completeSince + LONGEST_WAIT_FOR_DATA_MS || !isWaitingForData();
}

/**
 * For code that nobody waits for: on a slow line it would hold up the page's content, and the data for
 * that. Returns what undoes it.
 */
export function runAfterContent(run: () => void): () => void {
  const runWhenUsable = () => {
    if (canPageBeUsed()) run();
    else timer = setTimeout(runWhenUsable, CHECK_EACH_MS);
  };
  // Lets the browser see to what is there already, and the page say what its content is.
  let timer = setTimeout(runWhenUsable);
  return () => clearTimeout(timer);
}

/**
 * A component whose code loads only once the rest of the page can be used; `lazy` would make it
 * compete. What the page has been opened for (`isContent`) comes before all others. After `load` it
 * shows at once.
 */
export function createLaterComponent<Props extends object>(
  read: () => Promise<ComponentType<Props>>,
  { isContent = false }: { isContent?: boolean | (() => boolean) } = {},
) {
  let Loaded: ComponentType<Props> | undefined;
  const load = async () => (Loaded ??= await read());

  function Later({ fallback = null, ...props }: Props & { fallback?: ReactNode }) {
    const [Component, setComponent] = useState(() => Loaded);
    const isMissing = !Component;
    useEffect(() => {
      if (!isMissing) return;
      const show = () =>
        void load().then(
          (component) => setComponent(() => component),
          (error: unknown) =>
            // The nearest error boundary tells the user.
            setComponent(() => {
              throw error;
            }),
        );
      const isAwaited = typeof isContent === "function" ? isContent() : isContent;
      if (!isAwaited) return runAfterContent(show);
      const content = {};
      missingContents.add(content);
      // Not before what this comes with is in the document: many files are asked for at once.
      const timer = setTimeout(show);
      // By the next check it has asked for its data.
      return () => {
        clearTimeout(timer);
        missingContents.delete(content);
        completeSince = undefined;
      };
    }, [isMissing]);
    return Component ? <Component {...(props as Props)} /> : fallback;
  }
  return Object.assign(Later, { load });
}
