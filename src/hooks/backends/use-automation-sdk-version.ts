/*
 * Asks the active backend for its SDK version through a cached query and hands back the bare
 * value. Loading, failure and a disabled query all look the same to the caller: null. The query is
 * off while no backend is chosen.
 */
import { useQuery } from "@tanstack/react-query";
import { AutomationBackendService } from "#/api/automation-service/automation-backend-service.ts";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";

const AUTOMATION_SDK_VERSION_CACHE_TIME_MS = 60 * 60_000;

/** Null while it isn't known, and when the active backend does not tell. */
export function useAutomationSdkVersion(): string | null {
  const active = useActiveBackend();
  const { id, kind, host } = active.backend;
  // The default only replaces undefined, which is what `data` is until a first answer has come.
  const { data = null } = useQuery({
    queryKey: ["automation-sdk-version", id, kind, host, active.orgId ?? ""],
    queryFn: () => AutomationBackendService.getSdkVersion(active),
    enabled: !isNoBackend(active.backend),
    staleTime: AUTOMATION_SDK_VERSION_CACHE_TIME_MS,
    gcTime: AUTOMATION_SDK_VERSION_CACHE_TIME_MS,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  return data;
}
