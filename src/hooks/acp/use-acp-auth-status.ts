import { skipToken, useQuery } from "@tanstack/react-query";
import { AcpService } from "#/api/acp-service.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import type { AcpAuthStatus } from "#/utils/acp/auth-status.ts";

/** So that several screens that open together ask once. */
const AUTH_PROBE_STALE_MS = 5000;

/**
 * Whether the user has signed in to an external agent. That happens in a terminal, so each return to the
 * window looks again.
 */
export function useAcpAuthStatus(
  providerKey: string | null | undefined,
  { enabled = true }: { enabled?: boolean } = {},
) {
  const active = useActiveBackend();
  const isSupported = offers(active.backend, "agentQuestions");
  const probe = useQuery({
    queryKey: ["acp-auth-status", active.backend.id, providerKey],
    queryFn:
      enabled && isSupported && providerKey
        ? () =>
            connect(active, AcpService)
              .getAuthStatus(providerKey)
              .catch((): AcpAuthStatus => "unknown")
        : skipToken,
    staleTime: AUTH_PROBE_STALE_MS,
    retry: false,
  });
  return { status: probe.data ?? "unknown", isChecking: probe.isLoading, isSupported };
}
