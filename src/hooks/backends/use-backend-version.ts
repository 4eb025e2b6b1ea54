import { useQuery } from "@tanstack/react-query";
import { fetchAgentServerVersion } from "#/api/agent-server-compatibility/agent-server-info.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";

/** The version of a registered agent server; null while it isn't known, and for a cloud. */
export function useBackendVersion(backend: Backend, { isEnabled = true } = {}): string | null {
  const { kind, host, apiKey } = backend;
  const { data = null } = useQuery({
    queryKey: ["backend-version", host, apiKey],
    queryFn: () => fetchAgentServerVersion(backend),
    enabled: isEnabled && kind === "local",
    staleTime: 60_000,
    retry: false,
    meta: { disableToast: true },
  });
  return data;
}
