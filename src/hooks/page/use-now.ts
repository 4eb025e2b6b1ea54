import { useEffect, useState } from "react";

/** Draws the component again as time goes by, for example what counts the age of something. */
export function useNow(isTicking = true, intervalMs = 1000): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isTicking) return;
    const tick = () => setNow(Date.now());
    const timer = setInterval(tick, intervalMs);
    // Timers sleep in a page that is out of sight.
    document.addEventListener("visibilitychange", tick);
    return () => {
      clearInterval(timer);
      document.removeEventListener("visibilitychange", tick);
    };
  }, [isTicking, intervalMs]);
  return now;
}
