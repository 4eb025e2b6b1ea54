/*
 * Starts the extensions of one backend in turn, publishes their pages and start errors in the
 * extension pages store, and hands back one function that ends the run. The abort signal ties the
 * steps together: once it fires, a start still under way no longer writes pages or errors, and a
 * cleanup that arrives late runs at once instead of being queued. Each run empties the store
 * before the first start.
 */
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { useExtensionPagesStore } from "#/stores/extension-pages-store.ts";
import { hasHungAtStart, reportHungStart } from "#/stores/extension-starts.ts";
import type { RunningExtension } from "#/types/tavrel-extension-context.ts";
import { showErrorToast } from "#/utils/toasts.tsx";
import { activateExtension } from "./activate-extension.ts";

/** How long an app may keep the next one waiting. */
const TURN_MS = 1000;

async function cleanUp(cleanup: () => unknown): Promise<void> {
  try {
    // Awaiting inside the try catches a synchronous throw as well as a rejected promise, so one
    // failing cleanup can't keep the others from running.
    await cleanup();
  } catch (error) {
    console.error("Tavrel Extension cleanup failed", error);
  }
}

/** Runs the apps of a backend, and shows their pages. Returns what ends them. */
export function runExtensions(
  extensions: readonly RunningExtension[],
  active: ActiveBackend,
  navigate: (address: string) => void,
): () => void {
  const { getState, setState } = useExtensionPagesStore;
  const ending = new AbortController();
  const { signal } = ending;
  const cleanups: (() => unknown)[] = [];
  const addCleanup = (cleanup: () => unknown) => {
    // By now the list has already been walked, so a cleanup pushed onto it would never run.
    if (signal.aborted) void cleanUp(cleanup);
    else cleanups.push(cleanup);
  };

  async function start(extension: RunningExtension): Promise<void> {
    const { name, manifest } = extension;
    try {
      if (await hasHungAtStart(active, extension)) {
        const failure = i18n.t(I18nKey.COMMON$FAILED_TO_LOAD);
        if (!signal.aborted && reportHungStart(active, extension)) {
          // The way to its switch, and to where it can be started again.
          const way = [I18nKey.NAV$CUSTOMIZE, I18nKey.MARKETPLACES$KIND_APP].map((key) =>
            i18n.t(key),
          );
          showErrorToast(`${[...way, manifest.display_name || name].join(" › ")}: ${failure}`);
        }
        // Goes to the catch below, so a hung start gets its entry in errors like any failed
        // activation, whether or not the toast was shown.
        throw new Error(failure);
      }
      const pages = await activateExtension(extension, { active, navigate, signal, addCleanup });
      // The state is read after the await because starts can overlap; an earlier copy would drop
      // pages that another extension has added meanwhile.
      if (!signal.aborted) setState({ pages: [...getState().pages, ...pages] });
    } catch (error) {
      if (signal.aborted) return;
      const message = error instanceof Error ? error.message : "Extension activation failed.";
      setState({ errors: { ...getState().errors, [name]: message } });
    }
  }

  async function startAll(): Promise<void> {
    const starts: Promise<void>[] = [];
    // One after another: when the page hangs, it is known which app has done it.
    for (const extension of extensions) {
      if (signal.aborted) return;
      const started = start(extension);
      starts.push(started);
      // Losing the race cancels nothing. A start that needs 3 seconds holds the next one back for
      // 1 second and then goes on beside it.
      await Promise.race([started, new Promise((resolve) => setTimeout(resolve, TURN_MS))]);
    }
    // Slow starts are still waited for here, so isStarting stays true until the last one has
    // settled.
    await Promise.all(starts);
    if (!signal.aborted) setState({ isStarting: false });
  }

  setState({ pages: [], errors: {}, isStarting: true });
  void startAll();

  return () => {
    ending.abort();
    setState({ pages: [] });
    // What was set up last is undone first, though an asynchronous cleanup isn't awaited before
    // the next begins.
    for (const cleanup of cleanups.toReversed()) void cleanUp(cleanup);
  };
}
