import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { type Schedule, schedule } from "./schedule.ts";

const RECOVERY_RECONNECTING_AFTER_MS = 30_000;
const RECOVERY_RETRYABLE_AFTER_MS = 60_000;

/** What the user hears of an outage: nothing of a short one, later that they may try themselves. */
export type ConnectionRecoveryState = "idle" | "reconnecting" | "retryable";

/** `report` tells that the connection has failed, `cancel` that it is well again or not wanted. */
export function useConnectionRecovery(identity: string | null, runLater: Schedule = schedule) {
  // Its own for each time that an address is used: what was told of an earlier one is forgotten.
  const connection = useMemo(() => ({ identity }), [identity]);
  const [recovery, setRecovery] = useState<{ of: object; state: ConnectionRecoveryState }>();
  /** Also after they have run: only the first report of an outage counts. */
  const cancelTimers = useRef<(() => void)[]>([]);

  const stopTimers = useCallback(() => {
    for (const cancelTimer of cancelTimers.current) cancelTimer();
    cancelTimers.current = [];
  }, []);
  const cancel = useCallback(() => {
    stopTimers();
    setRecovery(undefined);
    useErrorMessageStore.getState().clearConnectionError();
  }, [stopTimers]);
  const report = useCallback(() => {
    if (!connection.identity || cancelTimers.current.length > 0 || document.hidden) return;
    useErrorMessageStore.getState().clearConnectionError();
    const showAfter = (state: ConnectionRecoveryState, delayMs: number) =>
      runLater(() => setRecovery({ of: connection, state }), delayMs);
    cancelTimers.current = [
      showAfter("reconnecting", RECOVERY_RECONNECTING_AFTER_MS),
      showAfter("retryable", RECOVERY_RETRYABLE_AFTER_MS),
    ];
  }, [connection, runLater]);

  useEffect(() => {
    useErrorMessageStore.getState().clearConnectionError();
    const cancelWhenHidden = () => {
      if (document.hidden) cancel();
    };
    document.addEventListener("visibilitychange", cancelWhenHidden);
    return () => {
      document.removeEventListener("visibilitychange", cancelWhenHidden);
      stopTimers();
    };
  }, [connection, cancel, stopTimers]);

  return {
    report,
    cancel,
    state: recovery?.of === connection ? recovery.state : ("idle" as const),
  };
}
