import { type UseQueryResult, useQueries } from "@tanstack/react-query";
import { useSyncExternalStore } from "react";
import { MISSING_BACKEND_API_KEY_ERROR } from "#/api/backend-registry/health-errors.ts";
import {
  getHealthSnapshot,
  recordBackendFailure,
  recordBackendSuccess,
  subscribeBackendHealth,
} from "#/api/backend-registry/health-store.ts";
import {
  getProbeSchedule,
  hasMissingBackendApiKey,
  isOutdatedVerdict,
  probeBackendWithQuickRetry,
} from "#/api/backend-health/probe-backend.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { BACKEND_HEALTH_QUERY_KEYS } from "#/hooks/query-keys.ts";

export type BackendHealthStatus = {
  /** Null while nobody knows. */
  isConnected: boolean | null;
  consecutiveFailures: number;
  lastError: string | null;
  /** It failed so often that it is no longer asked by itself. */
  disabled: boolean;
};

function isConnected({ isSuccess, isError, errorUpdatedAt, dataUpdatedAt }: UseQueryResult) {
  if (isError || errorUpdatedAt > dataUpdatedAt) return false;
  return isSuccess || null;
}

/** Watches the backends and tells how each is, by its id; nothing of hosted agents that may sleep. */
export function useBackendsHealth(
  backends: Backend[],
  /** Asks disabled backends once more whenever the screen opens. */
  { probeDisabledOnce = false } = {},
): Record<string, BackendHealthStatus> {
  const health = useSyncExternalStore(subscribeBackendHealth, getHealthSnapshot, getHealthSnapshot);
  const active = useActiveBackend();
  // A hosted agent that nobody works with may sleep, and can't be asked then.
  const watched = backends.filter(
    ({ id, dravSessionId }) => !dravSessionId || id === active.backend.id,
  );

  const probes = useQueries({
    queries: watched.map((backend) => {
      const { id, kind, host, apiKey } = backend;
      const entry = health.get(id);
      const isDisabled = entry?.disabled ?? false;
      const isMissingKey = hasMissingBackendApiKey(backend);
      const isWatched = !isDisabled && !isMissingKey;
      const { interval, onReturn } = getProbeSchedule(backend);
      return {
        queryKey: [...BACKEND_HEALTH_QUERY_KEYS.forBackend(id), kind, host, apiKey],
        queryFn: async ({ signal }: { signal: AbortSignal }) => {
          // Once aborted, the backend is gone or has another address, and this says nothing about it.
          try {
            await probeBackendWithQuickRetry(backend);
          } catch (error) {
            if (!signal.aborted) recordBackendFailure(id, error);
            throw error;
          }
          if (!signal.aborted) recordBackendSuccess(id);
          return true;
        },
        enabled:
          !isMissingKey &&
          (!isDisabled || probeDisabledOnce || isOutdatedVerdict(backend, entry?.lastError)),
        refetchInterval: isWatched && interval,
        refetchOnMount: isDisabled && probeDisabledOnce ? ("always" as const) : true,
        refetchOnReconnect: isWatched && onReturn,
        refetchOnWindowFocus: isWatched && onReturn,
        retry: false,
        staleTime: isDisabled ? 0 : interval,
        meta: { disableToast: true },
      };
    }),
  });

  return Object.fromEntries(
    watched.map((backend, index): [string, BackendHealthStatus] => {
      if (hasMissingBackendApiKey(backend)) {
        return [
          backend.id,
          {
            isConnected: false,
            consecutiveFailures: 0,
            lastError: MISSING_BACKEND_API_KEY_ERROR,
            disabled: false,
          },
        ];
      }
      const {
        consecutiveFailures = 0,
        lastError = null,
        disabled = false,
      } = health.get(backend.id) ?? {};
      const probe = probes[index];
      return [
        backend.id,
        {
          isConnected: disabled ? false : probe ? isConnected(probe) : null,
          consecutiveFailures,
          lastError,
          disabled,
        },
      ];
    }),
  );
}
