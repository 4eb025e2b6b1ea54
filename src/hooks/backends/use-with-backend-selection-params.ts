import { useCallback } from "react";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { withBackendSelectionParams } from "#/api/backend-registry/selection-links.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";

/** For links that may be opened in another tab, which then shows the same backend's data. */
export function useWithBackendSelectionParams(): (path: string) => string {
  const active = useActiveBackend();
  return useCallback(
    (path) => (isNoBackend(active.backend) ? path : withBackendSelectionParams(path, active)),
    [active],
  );
}
