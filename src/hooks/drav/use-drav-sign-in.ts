/*
 * Runs the ways to change the provider connection as mutations that share one error text. Those
 * that answer with an auth state write it into the query cache and mark the agent lists as stale.
 * The browser sign-in is the long one: it shows a window, holds the begun attempt in
 * `pendingSignIn` and waits for its outcome under an abort signal. Finishing by address runs
 * beside that wait, not in place of it.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { awaitBrowserSignIn } from "#/api/drav/browser-sign-in.ts";
import { getDravErrorMessage } from "#/api/drav/drav-error-message.ts";
import type { DravAuthState, DravSignInStart } from "#/api/drav/drav-records.ts";
import { getDravBridge, requireDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { DRAV_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { openSignInWindow, type SignInWindow } from "#/utils/backends/open-sign-in-window.ts";

export type DravSignIn = ReturnType<typeof useDravSignIn>;

/** The user's connections to the provider: signing in, changing between them, signing out. */
export function useDravSignIn({ onAuthChanged }: { onAuthChanged?: () => void } = {}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const [error, setError] = useState<string | null>(null);
  const [pendingSignIn, setPendingSignIn] = useState<DravSignInStart | null>(null);
  // Belongs to the latest browser sign-in. A ref, so that the cleanup at unmount aborts whichever
  // run is current by then.
  const run = useRef<AbortController | null>(null);
  useEffect(() => () => run.current?.abort(), []);

  async function signInInBrowser(signInWindow: SignInWindow): Promise<DravAuthState | null> {
    const bridge = requireDravBridge();
    const { signal } = (run.current = new AbortController());
    try {
      const start = await bridge.beginSignIn?.();
      // The user may have cancelled, or left the screen, while the bridge was still beginning. The
      // null changes nothing, and the `finally` closes the window.
      if (!start || signal.aborted) return null;
      setPendingSignIn(start);
      // Any other address is the user's to follow.
      if (start.authorizeUrl.startsWith("https://")) signInWindow.show(start.authorizeUrl);
      else signInWindow.close();
      return await awaitBrowserSignIn(bridge, start.attemptId, signal);
    } finally {
      signInWindow.close();
      setPendingSignIn(null);
    }
  }

  function cancelSignIn(): void {
    run.current?.abort();
    // Before the bridge has answered there is no attempt id to cancel by; the abort alone then
    // ends the run at its check.
    if (pendingSignIn) {
      getDravBridge()
        ?.cancelSignIn?.(pendingSignIn.attemptId)
        .catch(() => {});
    }
    setPendingSignIn(null);
  }

  const options = {
    onMutate: () => setError(null),
    onError: (failure: Error) =>
      setError(getDravErrorMessage(failure) ?? t(I18nKey.BACKEND$DIGITALOCEAN_AUTH_FAILED)),
  };
  const changeOptions = {
    ...options,
    onSuccess(authState: DravAuthState | null) {
      // A browser sign-in that was called off: the cached state stays, and `onAuthChanged` isn't
      // called.
      if (!authState) return;
      setError(null);
      // The answer is the new state itself, so observers of the query see it without another
      // request.
      queryClient.setQueryData(DRAV_QUERY_KEYS.authState, authState);
      // Read when it is next shown: now, it would still be asked for with the sign-in that has gone.
      void queryClient.invalidateQueries({
        queryKey: DRAV_QUERY_KEYS.allAgents,
        refetchType: "none",
      });
      onAuthChanged?.();
    },
  };

  const signIn = useMutation({
    ...changeOptions,
    mutationFn: (signInWindow: SignInWindow | null) =>
      signInWindow ? signInInBrowser(signInWindow) : requireDravBridge().signInWithOAuth(),
  });
  // Has the plain options, since its own answer isn't stored: the sign-in mutation, still waiting
  // for the same attempt, brings the auth state.
  const completion = useMutation({
    ...options,
    mutationFn: async (returnAddress: string) =>
      requireDravBridge().completeSignIn?.(returnAddress.trim(), pendingSignIn?.attemptId),
  });
  const tokenSave = useMutation({
    ...changeOptions,
    mutationFn: (token: string) => requireDravBridge().savePat({ token }),
  });
  const connectionSwitch = useMutation({
    ...changeOptions,
    mutationFn: (connectionId: string) => requireDravBridge().setActiveConnection(connectionId),
  });
  const signOut = useMutation({
    ...changeOptions,
    mutationFn: () => requireDravBridge().signOut(),
  });

  return {
    /** Has to be called while the user's press is handled, since it may open a window. */
    signInWithOAuth: () => signIn.mutate(getDravBridge()?.beginSignIn ? openSignInWindow() : null),
    /** Waits for the user at the provider's page, and can be finished with the address after it. */
    pendingSignIn,
    completeSignIn: (returnAddress: string) => completion.mutate(returnAddress),
    cancelSignIn,
    saveToken: (token: string) => {
      // A browser sign-in that waits for the user is called off first, so that it doesn't go on
      // beside the token.
      if (pendingSignIn) cancelSignIn();
      tokenSave.mutate(token);
    },
    switchConnection: (connectionId: string) => connectionSwitch.mutate(connectionId),
    signOut: () => signOut.mutate(),
    isSigningIn: signIn.isPending,
    isCompletingSignIn: completion.isPending,
    isSavingToken: tokenSave.isPending,
    isSigningOut: signOut.isPending,
    /** The last failure in a sentence. */
    error,
    clearError: () => setError(null),
  };
}
