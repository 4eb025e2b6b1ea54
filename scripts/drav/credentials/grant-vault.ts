import type { StoredConnection } from "./connection-list.ts";
import { type Grant, isToken } from "./grant.ts";
import type { SecretStore } from "./secret-store.ts";

/** Encrypts with a key that the operating system keeps. */
export type StringEncryption = {
  isAvailable(): boolean;
  encrypt(text: string): Uint8Array;
  decrypt(bytes: Uint8Array): string;
};

const accountOf = ({ id }: StoredConnection) => `digitalocean/${id}`;

export type GrantVault = ReturnType<typeof openGrantVault>;

/**
 * Where the grants lie: encrypted in the connection's own record, or in the secret store. A machine
 * may have encryption today and none tomorrow, so the record tells which of the two holds.
 */
export function openGrantVault(encryption: StringEncryption | null, secrets: SecretStore) {
  return {
    async read(connection: StoredConnection): Promise<Grant | null> {
      const { token } = connection;
      if (!token) return fromSecret(await secrets.read(accountOf(connection)));
      try {
        return fromSecret(encryption && encryption.decrypt(Buffer.from(token, "base64")));
      } catch {
        // The system has another key now, or the profile comes from another machine.
        return null;
      }
    },

    async write(connection: StoredConnection, grant: Grant): Promise<void> {
      const secret = toSecret(connection.kind, grant);
      if (encryption) {
        connection.token = Buffer.from(encryption.encrypt(secret)).toString("base64");
      } else {
        await secrets.write(accountOf(connection), secret);
        connection.token = null;
      }
    },

    async remove(connection: StoredConnection): Promise<void> {
      connection.token = null;
      await secrets.remove(accountOf(connection));
    },
  };
}

function toSecret(
  kind: StoredConnection["kind"],
  { token, refreshToken, accessExpiresAt, clientId }: Grant,
): string {
  return JSON.stringify({
    v: 1,
    kind,
    token,
    refreshToken: refreshToken || undefined,
    accessExpiresAt: accessExpiresAt || undefined,
    clientId: clientId || undefined,
  });
}

function fromSecret(secret: string | null): Grant | null {
  if (!secret) return null;
  let record: (Partial<Grant> & { v?: number }) | null;
  try {
    record = JSON.parse(secret) as typeof record;
  } catch {
    // The first versions stored the bare token.
    record = { v: 1, token: secret };
  }
  if (record?.v !== 1 || !isToken(record.token)) return null;
  const { token, refreshToken = null, accessExpiresAt = null, clientId = null } = record;
  return { token, refreshToken, accessExpiresAt, clientId };
}
