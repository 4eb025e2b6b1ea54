import { type ComponentType, type ReactNode, useEffect, useState } from "react";

/** Ends when the code is there that the user waits for. */
let contentLoading: Promise<unknown> = Promise.resolve();

/** For code that nobody waits for: on a slow line it would hold up the rest. Returns what undoes it. */
export function runAfterContent(run: () => void): () => void {
  let isWanted = true;
  const runIfWanted = () => {
    if (isWanted) run();
  };
  // Lets the browser see to what is there already, and the page say what its content is.
  const timer = setTimeout(() => void contentLoading.then(runIfWanted));
  return () => {
    isWanted = false;
    clearTimeout(timer);
  };
}

/**
 * A component whose code loads only once the rest of the page can be used; `lazy` would make it
 * compete. What the page has been opened for (`isContent`) comes before all others. After `load` it
 * shows at once.
 */
export function createLaterComponent<Props extends object>(
  read: () => Promise<ComponentType<Props>>,
  { isContent = false } = {},
) {
  let Loaded: ComponentType<Props> | undefined;
  const load = async () => (Loaded ??= await read());

  function Later({ fallback = null, ...props }: Props & { fallback?: ReactNode }) {
    const [Component, setComponent] = useState(() => Loaded);
    useEffect(() => {
      const show = () =>
        load().then(
          (component) => setComponent(() => component),
          (error: unknown) =>
            // The nearest error boundary tells the user.
            setComponent(() => {
              throw error;
            }),
        );
      if (!isContent) return runAfterContent(() => void show());
      contentLoading = show();
    }, []);
    return Component ? <Component {...(props as Props)} /> : fallback;
  }
  return Object.assign(Later, { load });
}
