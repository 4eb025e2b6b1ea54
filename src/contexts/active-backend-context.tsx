/*
 * Offers the backend store and the operations on it through React context. The provider subscribes
 * to the store, so what an operation changes there comes back as a new snapshot and rerenders the
 * readers. The two hooks differ outside the provider: one throws, the other falls back to a
 * default.
 */
import { useQueryClient } from "@tanstack/react-query";
import { createContext, type ReactNode, use, useMemo, useSyncExternalStore } from "react";
import {
  type BackendRegistrySnapshot,
  getActiveBackendSnapshot,
  subscribeActiveBackend,
} from "#/api/backend-registry/active-backend-store.ts";
import { type ActiveBackend, NO_BACKEND } from "#/api/backend-registry/backend.ts";
import { makeDefaultLocalBackend } from "#/api/backend-registry/fixed-backends.ts";
import {
  type BackendOperations,
  type CloudTelemetry,
  createBackendOperations,
} from "./backend-operations.ts";

type ActiveBackendContextValue = Pick<BackendRegistrySnapshot, "backends" | "active"> &
  BackendOperations;

const ActiveBackendContext = createContext<ActiveBackendContextValue | null>(null);

type ActiveBackendProviderProps = { telemetry: CloudTelemetry; children: ReactNode };

export function ActiveBackendProvider({ telemetry, children }: ActiveBackendProviderProps) {
  const queryClient = useQueryClient();
  const { backends, active } = useSyncExternalStore(
    subscribeActiveBackend,
    getActiveBackendSnapshot,
    getActiveBackendSnapshot,
  );
  // `telemetry` has to keep its identity between renders; a new object each time would rebuild the
  // operations and, through `value`, rerender all readers.
  const operations = useMemo(
    () => createBackendOperations(queryClient, telemetry),
    [queryClient, telemetry],
  );
  const value = useMemo(
    () => ({ backends, active, ...operations }),
    [backends, active, operations],
  );
  return <ActiveBackendContext value={value}>{children}</ActiveBackendContext>;
}

/** The registered backends and how to change them. */
export function useActiveBackendContext(): ActiveBackendContextValue {
  const value = use(ActiveBackendContext);
  if (value) return value;
  throw new Error("useActiveBackendContext must be used inside <ActiveBackendProvider>");
}

/** Where the tab's calls go. Outside of the provider, the agent server that comes with the page. */
export function useActiveBackend(): ActiveBackend {
  const value = use(ActiveBackendContext);
  // The fallback object is built anew on each call, so its identity must not serve as a dependency
  // of an effect or memo.
  return value?.active ?? { backend: makeDefaultLocalBackend() ?? NO_BACKEND, orgId: null };
}
