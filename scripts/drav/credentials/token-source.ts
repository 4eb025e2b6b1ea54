import type { CredentialStore } from "./credential-store.ts";
import type { Grant } from "./grant.ts";
import { type OAuthClient, OAuthError } from "./oauth-client.ts";

const RENEWED_EARLY_MS = 60_000;

type Options = {
  store: Pick<CredentialStore, "getGrant" | "readGrant" | "withGrantLock" | "updateGrant">;
  oauth: Pick<OAuthClient, "refreshGrant" | "revokeToken">;
  /** For grants that don't name their own. */
  clientId: string | null;
};

type RenewableGrant = Grant & { refreshToken: string };

function isDue(grant: Grant): grant is RenewableGrant {
  const remaining = Date.parse(grant.accessExpiresAt ?? "") - Date.now();
  return grant.refreshToken !== null && remaining <= RENEWED_EARLY_MS;
}

/** Answers the current token of a connection, renewed before it expires. */
export function createTokenSource({ store, oauth, clientId }: Options) {
  const renewals = new Map<string, Promise<string | null>>();

  const requestRenewal = (grant: RenewableGrant) =>
    oauth.refreshGrant(grant.clientId ?? clientId ?? "", grant.refreshToken);

  const readToken = async (id: string) => (await store.getGrant(id))?.token ?? null;

  /**
   * A refresh token works once, for all processes together: whoever has waited for the lock finds
   * what the holder has made of it.
   */
  const renew = (id: string) =>
    store.withGrantLock(id, async () => {
      const grant = await store.readGrant(id);
      if (!grant || !isDue(grant)) return grant?.token ?? null;
      let renewed: Grant;
      try {
        renewed = await requestRenewal(grant);
      } catch (error) {
        if (!(error instanceof OAuthError && error.isRevoked)) throw error;
        const isForgotten = await store.updateGrant(id, null, grant.refreshToken);
        return isForgotten ? null : readToken(id);
      }
      if (await store.updateGrant(id, renewed, grant.refreshToken)) return renewed.token;
      // The user has signed in anew, or out, in the meantime.
      void oauth.revokeToken(renewed.token);
      return readToken(id);
    });

  return {
    /** Null when the connection has to be signed in anew. */
    async tokenFor(connectionId: string | null): Promise<string | null> {
      const grant = connectionId && (await store.getGrant(connectionId));
      if (!grant) return null;
      if (!isDue(grant)) return grant.token;
      let renewal = renewals.get(connectionId);
      if (!renewal) {
        renewal = renew(connectionId).finally(() => renewals.delete(connectionId));
        renewals.set(connectionId, renewal);
      }
      return renewal;
    },

    /** Ends a grant that no connection holds any more; never fails. */
    async endGrant(grant: Grant): Promise<void> {
      try {
        const { token } = isDue(grant) ? await requestRenewal(grant) : grant;
        await oauth.revokeToken(token);
      } catch {
        // What can't be renewed has ended already.
      }
    },
  };
}
