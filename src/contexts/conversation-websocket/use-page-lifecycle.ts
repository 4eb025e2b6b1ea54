import { useEffect, useEffectEvent } from "react";
import { isMobileDevice } from "#/utils/browser/device.ts";

const HIDDEN_DISCONNECT_DELAY_MS = 3000;

type PageLifecycleOptions = {
  enabled: boolean;
  disconnect: () => void;
  reconnectIfStale: () => void;
};

/** Phones stop hidden pages: lets go of the connections in time, and takes them up again. */
export function usePageLifecycle({ enabled, ...options }: PageLifecycleOptions): void {
  const disconnect = useEffectEvent(options.disconnect);
  const reconnectIfStale = useEffectEvent(options.reconnectIfStale);

  useEffect(() => {
    if (!enabled) return;
    let timer: number | undefined;
    const listening = new AbortController();
    const { signal } = listening;

    const hide = () => {
      if (!isMobileDevice()) return;
      clearTimeout(timer);
      timer = window.setTimeout(disconnect, HIDDEN_DISCONNECT_DELAY_MS);
    };
    const freeze = () => {
      clearTimeout(timer);
      disconnect();
    };
    const resume = () => {
      clearTimeout(timer);
      reconnectIfStale();
    };
    document.addEventListener("visibilitychange", () => (document.hidden ? hide() : resume()), {
      signal,
    });
    window.addEventListener("pagehide", hide, { signal });
    window.addEventListener("pageshow", resume, { signal });
    window.addEventListener("online", resume, { signal });
    document.addEventListener("freeze", freeze, { signal });
    document.addEventListener("resume", resume, { signal });
    return () => {
      clearTimeout(timer);
      listening.abort();
    };
  }, [enabled]);
}
