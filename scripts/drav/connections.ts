/*
 * Manages the sign-ins to DigitalOcean: it obtains a grant, stores it as a connection, has the
 * provider verify it and answers with a fresh DravAuthState. A grant comes from the system's
 * browser, from a pasted personal token, or from an attempt that a page begins, awaits and
 * completes in separate calls. All three ways meet in saveVerified, which takes a refused
 * connection back out. The store holds the connections and the active id; the attempts are shared
 * by the calls of one createConnections.
 */
import { messageOf } from "../stack/errors.ts";
import {
  type CredentialStore,
  type DravConnectionMetadata,
  type DravTeam,
  isValidPatFormat,
} from "./credentials/credential-store.ts";
import { signInWithDigitalOcean } from "./credentials/desktop-sign-in.ts";
import type { Grant } from "./credentials/grant.ts";
import type { OAuthClient } from "./credentials/oauth-client.ts";
import { readCallback } from "./credentials/oauth-return.ts";
import { createSignInAttempts } from "./credentials/sign-in-attempts.ts";
import type { createTokenSource } from "./credentials/token-source.ts";
import { DravApiError } from "./drav-api-error.ts";
import type { DravAccount, DravApiClient } from "./tunnels/drav-api-client.ts";

/** Proxies on the way to the page end requests that take much longer. */
const AWAIT_SIGN_IN_MS = 20_000;

/** What the page may know of the sign-ins; never a token. */
export type DravAuthState = {
  connections: DravConnectionMetadata[];
  active: DravConnectionMetadata | null;
  /** Sign-ins survive a restart. */
  isPersistent: boolean;
  storage: CredentialStore["storage"];
  canUseOAuth: boolean;
};

type Options = {
  store: CredentialStore;
  tokens: ReturnType<typeof createTokenSource>;
  oauth: OAuthClient;
  /** Null when the provider knows no client for this installation. */
  clientId: string | null;
  openExternal: (address: string) => Promise<void>;
  createApi: (getToken: () => string) => Pick<DravApiClient, "verifyAccess" | "getAccount">;
};

const teamOf = (account: DravAccount | null): DravTeam | null =>
  account && {
    uuid: account.uuid ?? null,
    name: account.name ?? null,
    email: account.email ?? null,
  };

type NewConnection = Parameters<CredentialStore["save"]>[0];

/** Signs in to the provider. Each sign-in is one connection, bound to a team there. */
export function createConnections({
  store,
  tokens,
  oauth,
  clientId,
  openExternal,
  createApi,
}: Options) {
  const attempts = createSignInAttempts(oauth);

  async function getAuthState(): Promise<DravAuthState> {
    const connections = await store.list();
    const activeId = store.getActiveId();
    return {
      connections,
      active: connections.find(({ id }) => id === activeId) ?? null,
      isPersistent: store.storage.kind !== "memory",
      storage: store.storage,
      canUseOAuth: clientId !== null,
    };
  }

  function requireClientId(): string {
    if (clientId) return clientId;
    throw new DravApiError(
      "Sign-in with DigitalOcean is not set up on this Tavrel. Use a personal access token instead.",
      400,
    );
  }

  /** Keeps a connection only when the provider accepts it: not every team may use managed agents. */
  async function saveVerified(
    connection: NewConnection,
    knownTeam: DravTeam | null = null,
    isCancelled = () => false,
  ): Promise<DravAuthState> {
    // Read before the save, which may make the new connection the active one.
    const previousId = store.getActiveId();
    const { id, reused } = await store.save(connection);
    // Takes back a save. A reused connection existed before and is not removed. The former one
    // becomes active again only if this one still is, so a choice that the user made in the
    // meantime stands. That is asked before the removal, while the id is still in the store.
    const undoSave = async () => {
      const isActive = store.getActiveId() === id;
      if (!reused) await store.remove(id);
      if (isActive && previousId) await store.setActive(previousId);
    };
    let team = knownTeam;
    try {
      // Asks with the token just received, not with whichever connection is active.
      const api = createApi(() => connection.grant.token);
      await api.verifyAccess();
      // Some tokens may not read the account, and are good nevertheless.
      team ??= teamOf(await api.getAccount().catch(() => null));
      // Asked after the requests, because the user may cancel while they run. Throwing here takes
      // the same way back as a refusal.
      if (isCancelled()) throw new DravApiError("Sign-in was cancelled.", 409);
    } catch (error) {
      await undoSave();
      throw error;
    }
    // The connection is verified by now, so a failure to record its team is only logged and does
    // not undo the sign-in.
    try {
      const replaced = team && (await store.setTeam(id, team));
      // Not awaited: the sign-in need not wait until the replaced grant has ended.
      if (replaced) void tokens.endGrant(replaced);
    } catch (error) {
      console.warn(`[drav] Could not record the DigitalOcean team: ${messageOf(error)}`);
    }
    return getAuthState();
  }

  async function saveOAuthGrant(
    { grant, team }: { grant: Grant; team: DravTeam | null },
    isCancelled?: () => boolean,
  ): Promise<DravAuthState> {
    const connection = {
      kind: "oauth",
      grant,
      label: "DigitalOcean",
      teamName: team?.name,
    } as const;
    try {
      return await saveVerified(connection, team, isCancelled);
    } catch (error) {
      // Nobody keeps this grant after a failure, so the provider is told to drop it. Personal
      // tokens don't pass through here and are not revoked. The caller gets the original error
      // without waiting for the revocation.
      void oauth.revokeToken(grant.token);
      throw error;
    }
  }

  return {
    getAuthState,

    /** In the system's browser. */
    async signInWithOAuth(): Promise<DravAuthState> {
      // Without a client id this throws before a browser is opened.
      const options = { oauth, clientId: requireClientId(), openExternal };
      return saveOAuthGrant(await signInWithDigitalOcean(options));
    },

    async savePat({ token, label }: { token: string; label?: string }): Promise<DravAuthState> {
      if (!isValidPatFormat(token)) {
        throw new Error("That does not look like a DigitalOcean personal access token.");
      }
      return saveVerified({
        kind: "pat",
        grant: { token: token.trim(), refreshToken: null, accessExpiresAt: null, clientId: null },
        label: label?.trim() || "DigitalOcean token",
      });
    },

    /** Open tunnels stay with the connection that opened them. */
    async setActiveConnection(id: string): Promise<DravAuthState> {
      await store.setActive(id);
      return getAuthState();
    },

    /** For pages in a browser, which open the provider's address themselves. */
    async beginSignIn({ redirectUri }: { redirectUri?: string }) {
      const client = requireClientId();
      if (!redirectUri) throw new DravApiError("A sign-in needs a return address.", 400);
      return attempts.begin(client, redirectUri);
    },

    async awaitSignIn(attemptId: string) {
      const progress = await attempts.wait(attemptId, AWAIT_SIGN_IN_MS);
      // Only a finished attempt comes with the new state; any other progress goes back as it is.
      if (progress.status !== "done") return progress;
      return { ...progress, authState: await getAuthState() };
    },

    /** Goes on with the address to which the provider has sent the browser. */
    async completeSignIn(address: string, attemptId?: string): Promise<DravAuthState> {
      const { code, state, error } = readCallback(address);
      // Refused before the claim, so pasting a wrong address doesn't use up the attempt. A return
      // with an error but no code goes on, because it has to end its attempt.
      if (!code && !error) throw new DravApiError("That address has no sign-in code in it.", 400);
      const attempt = attempts.claim(state, attemptId);
      if (!attempt) {
        // If the caller's own attempt is still open, the address must belong to another one, and
        // the user can paste again. Otherwise only a new start helps.
        const isOther = attemptId !== undefined && attempts.isOpen(attemptId);
        throw new DravApiError(
          isOther
            ? "That address isn't from this sign-in. Paste the address DigitalOcean opened after you approved."
            : "This sign-in is no longer open. Start again.",
          400,
        );
      }
      try {
        // Thrown inside the try, so that a refusal by the provider also marks the attempt as
        // failed.
        if (error) throw new DravApiError(error, 400);
        const signIn = await oauth.exchangeCode({ ...attempt, code: code ?? "" });
        // Passed as a function, so that a cancellation during the exchange or the verification is
        // still noticed.
        const authState = await saveOAuthGrant(signIn, () => attempt.isCancelled);
        // Comes after the save, so whoever awaits the attempt finds the connection in the state.
        attempts.succeed(attempt.id);
        return authState;
      } catch (failure) {
        // The failure goes two ways: its message to the attempt, the error itself to the caller.
        attempts.fail(attempt.id, messageOf(failure));
        throw failure;
      }
    },

    async cancelSignIn(attemptId: string): Promise<void> {
      attempts.cancel(attemptId);
    },

    /** The provider forgets a browser's sign-in, too. A personal token belongs to the user. */
    forget: async (id: string): Promise<void> => {
      // An unknown id skips the revocation and goes straight to the removal.
      const connection = (await store.list()).find((candidate) => candidate.id === id);
      if (connection?.kind === "oauth") {
        // Fetched before the removal, while the connection is still stored. A token that can't be
        // had counts as an unconfirmed sign-out and doesn't stop the removal.
        const token = await tokens.tokenFor(id).catch(() => null);
        if (!token || !(await oauth.revokeToken(token))) {
          console.warn(
            "[drav] DigitalOcean did not confirm the sign-out; the sign-in is removed here anyway.",
          );
        }
      }
      await store.remove(id);
    },
  };
}
