/*
 * Sets the analytics context and identity from the active backend, its current user and the
 * address in the settings, and reports a cookie sign-in once per backend and user. One effect
 * decides between three states: no cloud, a cloud without a user, and a cloud with one. While the
 * user is still being loaded it changes nothing, so that a known identity isn't dropped for a
 * moment.
 */
import { useEffect, useEffectEvent } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCloudCurrentUserId } from "#/hooks/cloud/use-cloud-current-user-id.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { DEFAULT_SETTINGS, type Settings } from "#/api/settings/settings.ts";
import { setTelemetryIdentity } from "#/services/telemetry/analytics-client.ts";
import { setTelemetryCloudContext } from "#/services/telemetry/event-properties.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

const CLOUD_COOKIE_BACKEND_ADDED_KEY_PREFIX = "agent_tavrel_cloud_cookie_backend_added";

/** For browsers that keep nothing. */
const countedSignIns = new Set<string>();

/** True once in a session of the browser. */
function countSignIn(backendId: string, userId: string): boolean {
  // Backend and user are both part of the key, so another user of the same cloud counts anew.
  const key = `${CLOUD_COOKIE_BACKEND_ADDED_KEY_PREFIX}:${backendId}:${userId}`;
  if (countedSignIns.has(key) || readBrowserStorage("sessionStorage", key) === "true") return false;
  // The set is needed just when the write fails; it then holds the mark until the page is
  // reloaded.
  if (!writeBrowserStorage("sessionStorage", key, "true")) countedSignIns.add(key);
  return true;
}

/**
 * Prefers the account's address to the one for commits. An address of nothing but spaces counts as
 * missing, and the result is an empty string if neither is usable.
 */
function findEmail(settings: Settings | undefined): string {
  const { email, git_user_email = "" } = settings ?? {};
  if (email?.trim()) return email.trim();
  // Whoever has not named an address commits with the agent's.
  return git_user_email === DEFAULT_SETTINGS.git_user_email ? "" : git_user_email.trim();
}

/** Tells analytics which user of a cloud is at work. */
export function useCloudTelemetryIdentity(): void {
  const { backend, orgId } = useActiveBackend();
  const { id, kind, authMode, connectionRevision } = backend;
  const email = findEmail(useSettings().data);
  // A backend without an entry counts as loading, not as signed out, because the latter would
  // clear the identity.
  const { isLoading, userId } = useCloudCurrentUserId()[id] ?? { isLoading: true, userId: null };
  const { trackBackendAdded } = useTracking();

  // A page that the cloud serves adds its backend without any dialog.
  const reportSignIn = useEffectEvent((user: string) => {
    // `countSignIn` leaves its mark when it returns true, so it has to come last. If it ran before
    // the check of the address, a first pass without one would use up the only report.
    if (authMode !== "cookie" || !email || !countSignIn(id, user)) return;
    trackBackendAdded({
      backendKind: "cloud",
      connectionMethod: "cloud_cookie",
      hasApiKey: false,
      source: "cloud_auto_connect",
    });
  });

  useEffect(() => {
    // Clears the cloud context but leaves the identity alone, unlike a cloud without a user below.
    if (kind !== "cloud") setTelemetryCloudContext(null);
    else if (isLoading) return;
    else if (!userId) {
      setTelemetryCloudContext(null);
      setTelemetryIdentity(null);
    } else {
      // Context and identity come before the report, so that `backend_added` already carries the
      // address. The effect runs again when the address arrives later.
      setTelemetryCloudContext({ userId, email, orgId });
      setTelemetryIdentity(userId, email ? { email } : {});
      reportSignIn(userId);
    }
  }, [id, kind, authMode, connectionRevision, orgId, userId, isLoading, email]);
}
