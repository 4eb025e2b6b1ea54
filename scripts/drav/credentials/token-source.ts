import type { CredentialStore } from "./credential-store.ts";
import type { Grant } from "./grant.ts";
import type { OAuthClient } from "./oauth-client.ts";

/** Answers the current token of a connection, renewed before it expires. */
export function createTokenSource(_options: {
  store: CredentialStore;
  oauth: OAuthClient;
  /** For grants that don't name their own. */
  clientId: string | null;
}): {
  /** Null when the connection has to be signed in anew. */
  tokenFor(connectionId: string | null): Promise<string | null>;
  /** Ends a grant that no connection holds any more; never fails. */
  endGrant(grant: Grant): Promise<void>;
} {
  throw new Error("Not available yet.");
}
