const REFRESH_INTERVAL_MS = 60_000;
const IDLE_AFTER_MS = 10 * 60_000;

/**
 * Calls `refresh` every minute while somebody looks at the page, and at once when he comes back to
 * it. Returns what ends it.
 */
export function refreshWhileUsed(refresh: () => void): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let lastActivity = Date.now();
  const isPaused = () => document.hidden || Date.now() - lastActivity > IDLE_AFTER_MS;

  function noteActivity() {
    const wasPaused = isPaused();
    lastActivity = Date.now();
    if (wasPaused) refresh();
  }
  for (const event of ["pointerdown", "keydown", "wheel", "scroll"]) {
    window.addEventListener(event, noteActivity, { passive: true, capture: true, signal });
  }
  document.addEventListener(
    "visibilitychange",
    () => {
      if (document.hidden) return;
      lastActivity = Date.now();
      refresh();
    },
    { signal },
  );
  const timer = setInterval(() => {
    if (!isPaused()) refresh();
  }, REFRESH_INTERVAL_MS);

  return () => {
    listening.abort();
    clearInterval(timer);
  };
}
