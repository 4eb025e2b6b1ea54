import type { Grant } from "./grant.ts";
import type { SecretStore } from "./secret-store.ts";

/** All that a page may know of a connection. */
export type DravConnectionMetadata = {
  id: string;
  kind: "oauth" | "pat";
  label: string;
  teamName: string | null;
  email: string | null;
  expiresAt: string | null;
  /** There is no token, or none that can be read now. */
  isExpired: boolean;
  /** False while the token lives in this process only. */
  isSaved: boolean;
};

export type DravTeam = { uuid: string | null; name: string | null; email: string | null };

type StringEncryption = {
  isAvailable(): boolean;
  encrypt(text: string): Uint8Array;
  decrypt(bytes: Uint8Array): string;
};

type Options = {
  /** Holds the file that lists the connections; null keeps them in memory. */
  userDataPath: string | null;
  /** Keeps the tokens in that file; only without `secrets`. */
  stringEncryption?: StringEncryption | null;
  secrets?: SecretStore | null;
};

export type CredentialStore = {
  storage: { kind: SecretStore["kind"]; label: string; host: string };
  getDeviceId(): string;
  getActiveId(): string | null;
  list(): Promise<DravConnectionMetadata[]>;
  /** Null when the connection is gone or its token cannot be read. */
  getGrant(id: string): Promise<Grant | null>;
  /** The same as it is stored now, since another process may have renewed it. */
  readGrant(id: string): Promise<Grant | null>;
  /** Lets one process at a time renew a connection's grant. */
  withGrantLock<Result>(id: string, renew: () => Promise<Result>): Promise<Result>;
  /**
   * Replaces the grant with that refresh token, or forgets it; false when another sign-in has taken
   * its place. What cannot be written now is kept, and written as soon as possible.
   */
  updateGrant(id: string, grant: Grant | null, replacing: string): Promise<boolean>;
  /** Makes the connection the active one. `reused` tells that it had the same token before. */
  save(connection: {
    kind: DravConnectionMetadata["kind"];
    grant: Grant;
    label: string;
    teamName?: string | null;
  }): Promise<{ id: string; reused: boolean }>;
  /**
   * Notes the team. An older connection of the same team takes over the new grant together with its
   * place. Answers the OAuth grant that no connection holds any more.
   */
  setTeam(id: string, team: DravTeam): Promise<Grant | null>;
  setActive(id: string): Promise<void>;
  /** The first of the others becomes active when the active one goes. */
  remove(id: string): Promise<void>;
};

export function createCredentialStore(_options: Options): CredentialStore {
  throw new Error("Not available yet.");
}

/** Catches typing mistakes only: whether a token is valid, the provider knows. */
export function isValidPatFormat(text: string): boolean {
  const token = text.trim();
  return token.length === 64 || (token.length === 71 && token.startsWith("do"));
}
