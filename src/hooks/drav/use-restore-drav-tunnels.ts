import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { getDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";

/**
 * Keeps the way open to the managed agent that the tab works with. True while the one that the page
 * started with is being reached again.
 */
export function useRestoreDravTunnels(): boolean {
  const queryClient = useQueryClient();
  const { active, updateBackend } = useActiveBackendContext();
  const { id, dravSessionId } = active.backend;
  const isKept = Boolean(dravSessionId && getDravBridge());
  const [startedWith, setStartedWith] = useState(isKept ? id : null);

  useEffect(() => {
    if (!isKept) return;
    const keeping = new AbortController();
    const { signal } = keeping;
    const onSettled = () => setStartedWith(null);
    import("./keep-drav-session.ts").then(({ keepDravSession }) => {
      if (!signal.aborted) keepDravSession(id, { queryClient, updateBackend, onSettled, signal });
    }, onSettled);
    return () => keeping.abort();
  }, [isKept, id, queryClient, updateBackend]);

  return startedWith === id;
}
