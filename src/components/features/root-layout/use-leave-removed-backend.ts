import { useEffect, useEffectEvent, useRef } from "react";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { useBackendSwitchRedirect } from "#/hooks/backends/use-backend-switch-redirect.ts";

/** Whoever removes a backend, perhaps in another tab, leads this one to the next without a choice. */
export function useLeaveRemovedBackend(): void {
  const { backends, active } = useActiveBackendContext();
  const leaveDetailPage = useBackendSwitchRedirect();
  const { id } = active.backend;
  const previousId = useRef(id);

  const leave = useEffectEvent((backendId: string) => {
    if (!backends.some((backend) => backend.id === backendId)) leaveDetailPage();
  });
  useEffect(() => {
    if (previousId.current !== id) leave(previousId.current);
    previousId.current = id;
  }, [id]);
}
