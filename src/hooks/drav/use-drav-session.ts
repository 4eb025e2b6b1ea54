import { requireDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { getSessionPhase } from "#/api/drav/sessions.ts";
import { DRAV_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { getUsableConnectionId, useDravAuthState } from "./use-drav-auth-state.ts";
import { useDravProviderQuery } from "./use-drav-provider-query.ts";

/** Why nobody can work in a session, as far as the user can do something about it. */
export type DravSessionTrouble = "signed-out" | "gone";

/**
 * How the provider says that a session is, whichever team it belongs to. With `enabled` false it isn't
 * asked, and only a missing sign-in is told.
 */
export function useDravSession(sessionId: string | undefined, { enabled = true } = {}) {
  const { data: authState } = useDravAuthState();
  const connectionId = getUsableConnectionId(authState);
  const { data: session } = useDravProviderQuery({
    queryKey: DRAV_QUERY_KEYS.session(connectionId, sessionId),
    queryFn: () => requireDravBridge().getSession(sessionId ?? ""),
    enabled: enabled && sessionId !== undefined && connectionId !== null,
  });
  const isOver = session && ["ended", "failed"].includes(getSessionPhase(session.status));
  let trouble: DravSessionTrouble | null = null;
  if (sessionId && authState && connectionId === null) trouble = "signed-out";
  else if (session === null || isOver) trouble = "gone";
  return { session, trouble };
}
