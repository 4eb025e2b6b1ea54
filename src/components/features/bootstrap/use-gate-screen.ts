/*
 * Decides which screen stands between the user and the page, from the active backend, the main
 * app's sign-in, the state of a hosted agent, the server's config and the health of a cloud. The
 * checks feed each other: the config is asked for only once the earlier ones have nothing to
 * object, and the returns at the end follow the same order. Two effects act beside the verdict:
 * one sends a signed-out user to the login, the other checks a cookie again when the cloud reports
 * a logout.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import {
  isAgentServerAuthError,
  isAgentServerUnavailableError,
} from "#/api/agent-server-compatibility/agent-server-errors.ts";
import { isAuthRequiredAndMissing } from "#/api/agent-server-config.ts";
import {
  isCloudBackendApiKeyOrNetworkHealthError,
  isCloudBackendLoggedOutHealthError,
} from "#/api/backend-registry/health-errors.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { isSameCloudHost } from "#/api/backend-registry/cloud-host.ts";
import { getLockedCloudAuthMode, getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import {
  authenticateWithMainAppCookie,
  redirectToMainAppLogin,
  shouldUseMainAppCookieAuth,
} from "#/api/main-app-sign-in.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { BACKEND_HEALTH_QUERY_KEYS, QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { useBackendsHealth } from "#/hooks/backends/use-backends-health.ts";
import { useConfig } from "#/hooks/settings/use-config.ts";
import { useRestoreDravTunnels } from "#/hooks/drav/use-restore-drav-tunnels.ts";

/** A page that is bound to a cloud is new to its user until it works with that cloud. */
export function isFirstRun(backend: Backend, isOnboardingCompleted: boolean): boolean {
  const lockedCloudHost = getLockedCloudHost();
  // Without a locked cloud the backend doesn't matter, only whether the onboarding is completed.
  if (!lockedCloudHost) return !isOnboardingCompleted;
  // Has to come before the comparison of hosts: a page that signs in by cookie isn't new even
  // while no backend is active.
  if (shouldUseMainAppCookieAuth()) return false;
  const isLockedCloud = backend.kind === "cloud" && isSameCloudHost(backend.host, lockedCloudHost);
  // Any backend but the locked cloud makes the page new, even after the onboarding. With the
  // locked cloud active, an open onboarding counts too, unless the mode is "cookie".
  return !isLockedCloud || (getLockedCloudAuthMode() !== "cookie" && !isOnboardingCompleted);
}

/** The user signs out of a cloud in other places, too, and its key may end. */
function useCloudTrouble(
  backend: Backend,
  isAllowedToAsk: boolean,
): "logged-out" | "unreachable" | null {
  const isWatched = backend.kind === "cloud" && isAllowedToAsk;
  // A hook can't be called conditionally, so an empty list stands for a backend that isn't to be
  // watched.
  const health = useBackendsHealth(isWatched ? [backend] : [])[backend.id];
  if (!health) return null;
  const { isConnected, disabled, lastError } = health;
  // Compared with false, so that a connection whose state isn't known yet doesn't count as a
  // logout.
  if (isConnected === false && isCloudBackendLoggedOutHealthError(lastError)) return "logged-out";
  if (disabled && isCloudBackendApiKeyOrNetworkHealthError(lastError)) return "unreachable";
  return null;
}

type GateScreen = "first-run" | "loading" | "waking-agent" | "api-key" | "missing-server" | "page";

/** Decides anew whenever something changes, so a page that was open closes when its server goes. */
export function useGateScreen(isOnboardingCompleted: boolean): GateScreen {
  const queryClient = useQueryClient();
  const { backend } = useActiveBackend();
  const isNew = isFirstRun(backend, isOnboardingCompleted);
  const hostedAgent = useRestoreDravTunnels();

  const usesCookie = shouldUseMainAppCookieAuth();
  const signIn = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: QUERY_KEYS.MAIN_APP_COOKIE_AUTH,
    queryFn: authenticateWithMainAppCookie,
    enabled: usesCookie && !isNew,
  });
  // Only a plain false is a refusal. While the query has no data the sign-in is unsettled, which
  // shows "loading" instead of redirecting.
  const isSignedOut = usesCookie && signIn.data === false;
  // Without a verdict, the cloud itself will tell.
  const isSignInSettled = !usesCookie || signIn.data === true || signIn.isError;

  const isKeyMissing =
    isAuthRequiredAndMissing() &&
    backend.kind === "local" &&
    !backend.dravSessionId &&
    !backend.apiKey;
  // Each condition that holds the config back has its own return below, ahead of the look at
  // `config.isPending`. A new condition here needs one as well, or the page could stay at
  // "loading".
  const config = useConfig({
    enabled: !isNew && hostedAgent !== "opening" && isSignInSettled && !isKeyMissing,
  });
  const cloudTrouble = useCloudTrouble(backend, isSignInSettled);
  const mayCookieHaveExpired = usesCookie && cloudTrouble === "logged-out";

  useEffect(() => {
    if (isSignedOut) redirectToMainAppLogin();
  }, [isSignedOut]);

  useEffect(() => {
    if (!mayCookieHaveExpired) return;
    const checkAgain = async () => {
      // Awaited first, so that the backend's health is asked for again only after the cookie has
      // been checked.
      await queryClient.invalidateQueries({ queryKey: QUERY_KEYS.MAIN_APP_COOKIE_AUTH });
      await queryClient.invalidateQueries({
        queryKey: BACKEND_HEALTH_QUERY_KEYS.forBackend(backend.id),
      });
    };
    void checkAgain();
  }, [queryClient, backend.id, mayCookieHaveExpired]);

  if (isNew) return "first-run";
  // While the cookie is being checked again, the logout may be outdated, so "loading" is shown
  // rather than "missing-server".
  const isCheckingAgain = mayCookieHaveExpired && signIn.isFetching;
  if (hostedAgent === "opening") return "waking-agent";
  if (!isSignInSettled || isCheckingAgain) return "loading";
  // Has to precede the pending check, since a missing key keeps the config from being asked for at
  // all.
  if (isKeyMissing || isAgentServerAuthError(config.error)) return "api-key";
  if (config.isPending) return "loading";
  // A hosted agent that worked a moment ago has fallen asleep, and is being woken.
  const hasServerGone = isAgentServerUnavailableError(config.error) && hostedAgent !== "reached";
  if (cloudTrouble || hasServerGone) return "missing-server";
  return "page";
}
