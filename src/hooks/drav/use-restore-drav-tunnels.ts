import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { getDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { freshlyAttached } from "./freshly-attached.ts";

/** "lost": it could not be reached, and nothing more is being done about it. */
type DravSessionState = "opening" | "reached" | "lost";

/**
 * Keeps the way open to the managed agent that the tab works with; null for all other backends. One
 * that has been reached stays so while it sleeps and is woken.
 */
export function useRestoreDravTunnels(): DravSessionState | null {
  const queryClient = useQueryClient();
  const { active, updateBackend } = useActiveBackendContext();
  const { id, dravSessionId } = active.backend;
  const isKept = Boolean(dravSessionId && getDravBridge());
  const [settled, setSettled] = useState<{ id: string; isReached: boolean }>();

  useEffect(() => {
    if (!isKept) return;
    const keeping = new AbortController();
    const { signal } = keeping;
    const onSettled = (isReached: boolean) => {
      if (!signal.aborted) setSettled({ id, isReached });
    };
    import("./keep-drav-session.ts").then(
      ({ keepDravSession }) => {
        if (!signal.aborted) keepDravSession(id, { queryClient, updateBackend, onSettled, signal });
      },
      () => onSettled(false),
    );
    return () => keeping.abort();
  }, [isKept, id, queryClient, updateBackend]);

  if (!isKept) return null;
  if (settled?.id !== id) return freshlyAttached.has(id) ? "reached" : "opening";
  return settled.isReached ? "reached" : "lost";
}
