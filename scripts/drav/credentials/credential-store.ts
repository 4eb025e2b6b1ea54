import { createHash, randomUUID } from "node:crypto";
import { hostname } from "node:os";
import { join } from "node:path";
import { messageOf } from "../../stack/errors.ts";
import { openConnectionGrants } from "./connection-grants.ts";
import { findConnection, openConnectionList, type StoredConnection } from "./connection-list.ts";
import { type Grant, isToken } from "./grant.ts";
import { openGrantVault, type StringEncryption } from "./grant-vault.ts";
import { withLockFile } from "./lock-file.ts";
import { createMemoryStore, type SecretStore } from "./secret-store.ts";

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

type NewConnection = {
  kind: DravConnectionMetadata["kind"];
  grant: Grant;
  label: string;
  teamName?: string | null;
};

type Options = {
  /** Holds the file that lists the connections; null keeps them in memory. */
  userDataPath: string | null;
  /** Keeps the tokens in that file, where it is available. */
  stringEncryption?: StringEncryption | null;
  /** Keeps them otherwise. Without it they end with the process. */
  secrets?: SecretStore | null;
  /** The first pause before what could not be saved is tried again. */
  retryMs?: number;
};

const ENCRYPTION_LABEL = process.platform === "darwin" ? "macOS Keychain" : "system keychain";

const GRANT_LOCK = {
  staleMs: 120_000,
  waitMs: 30_000,
  busyMessage: "Another Tavrel process is still renewing this DigitalOcean sign-in. Try again.",
};

function warn(message: string): void {
  console.warn(`[drav-credentials] ${message}`);
}

export type CredentialStore = ReturnType<typeof createCredentialStore>;

/** The sign-ins at the provider. Several processes may share them. */
export function createCredentialStore({
  userDataPath,
  stringEncryption,
  secrets,
  retryMs = 10_000,
}: Options) {
  const encryption = userDataPath && stringEncryption?.isAvailable() ? stringEncryption : null;
  const secretStore = secrets ?? createMemoryStore();
  const vault = openGrantVault(encryption, secretStore);
  const list = openConnectionList(userDataPath && join(userDataPath, "drav-credentials.json"));
  const grants = openConnectionGrants({ list, vault, retryMs });

  const findValid = (id: string | null) => {
    const connection = findConnection(list.read(), id);
    const isOver = Date.parse(connection?.expiresAt ?? "") <= Date.now();
    return isOver ? undefined : connection;
  };
  const getGrant = async (id: string | null) => {
    const connection = findValid(id);
    return connection ? grants.get(connection) : null;
  };

  const describe = async (connection: StoredConnection): Promise<DravConnectionMetadata> => {
    const { id, kind, label, teamName = null, email = null, expiresAt = null } = connection;
    const isExpired = (await getGrant(id)) === null;
    const isSaved = connection.isSaved !== false && !grants.isHeld(connection);
    return { id, kind, label, teamName, email, expiresAt, isExpired, isSaved };
  };

  /** A new sign-in is of use even when it can't be stored. */
  const storeNewGrant = async (connection: StoredConnection, grant: Grant) => {
    try {
      await vault.write(connection, grant);
      connection.isSaved = true;
    } catch (error) {
      warn(messageOf(error));
      connection.isSaved = false;
    }
    return () => {
      if (connection.isSaved) grants.remember(connection, grant);
      else grants.hold(connection, grant);
    };
  };

  /** Only once the connection is out of the list: a failure before leaves it as it was. */
  const removeGrant = async (connection: StoredConnection) => {
    grants.remember(connection, null);
    await vault.remove(connection).catch((error: unknown) => warn(messageOf(error)));
  };

  return {
    storage: {
      kind: encryption ? "keychain" : userDataPath ? secretStore.kind : "memory",
      label: encryption ? ENCRYPTION_LABEL : secretStore.label,
      host: hostname(),
    } satisfies { kind: SecretStore["kind"]; label: string; host: string },

    getDeviceId: () => list.read().deviceId,
    getActiveId: () => list.read().activeConnectionId,
    list: () => Promise.all(list.read().connections.map(describe)),

    /** Null when the connection is gone, or its token can't be read now. */
    getGrant,

    /** The same as it is stored now, since another process may have renewed it. */
    async readGrant(id: string): Promise<Grant | null> {
      const connection = findValid(id);
      return connection ? grants.readAnew(connection) : null;
    },

    /** Lets one process at a time renew the grant. */
    withGrantLock<Result>(id: string, renew: () => Promise<Result>): Promise<Result> {
      if (!userDataPath) return renew();
      return withLockFile(join(userDataPath, `grant-${id}.lock`), renew, GRANT_LOCK);
    },

    /**
     * Puts another grant in the place of the one with that refresh token, or none; false when a newer
     * sign-in has taken the place. What can't be stored now is kept, and tried again until it is.
     */
    async updateGrant(id: string, grant: Grant | null, replacing: string): Promise<boolean> {
      const replace = () =>
        list.change(async (draft) => {
          const connection = findConnection(draft, id);
          const current = connection && (await grants.readAnew(connection));
          if (!connection || (current && current.refreshToken !== replacing)) return () => false;
          if (grant) {
            await vault.write(connection, grant);
            connection.isSaved = true;
          } else {
            await vault.remove(connection).catch((error: unknown) => {
              warn(messageOf(error));
              // The old grant is still there, and would be found again.
              connection.expiresAt = new Date().toISOString();
            });
          }
          return () => {
            grants.remember(connection, grant);
            return true;
          };
        });
      const connection = findConnection(list.read(), id);
      if (!grant || !connection) return replace();
      return replace().catch((error: unknown) => {
        warn(`Could not save the renewed DigitalOcean sign-in: ${messageOf(error)}`);
        grants.hold(connection, grant);
        return true;
      });
    },

    /** Makes the connection the active one. `reused` tells that it had this token before. */
    save({
      kind,
      grant,
      label,
      teamName,
    }: NewConnection): Promise<{ id: string; reused: boolean }> {
      const fingerprint = createHash("sha256").update(grant.token).digest("hex").slice(0, 16);
      return list.change(async (draft) => {
        const known = draft.connections.find((other) => other.fingerprint === fingerprint);
        const connection = known ?? { id: randomUUID(), kind, label, fingerprint };
        if (!known) draft.connections.push(connection);
        Object.assign(connection, { kind, label, expiresAt: null });
        connection.teamName = teamName ?? connection.teamName ?? null;
        draft.activeConnectionId = connection.id;
        const commit = await storeNewGrant(connection, grant);
        return () => {
          commit();
          return { id: connection.id, reused: known !== undefined };
        };
      });
    },

    /**
     * Notes the team. An older connection of the same team stays in place of this one, with the new
     * grant, so that its tunnels go on. Answers the OAuth grant that no connection holds any more.
     */
    async setTeam(id: string, team: DravTeam): Promise<Grant | null> {
      const merged = await list.change(async (draft) => {
        const connection = findConnection(draft, id);
        if (!connection) return () => null;
        const older = draft.connections.find(
          (other) => other !== connection && team.uuid && other.teamUuid === team.uuid,
        );
        const grant = older ? await grants.get(connection) : null;
        const kept = (grant && older) || connection;
        kept.teamUuid = team.uuid ?? kept.teamUuid;
        kept.teamName = team.name ?? kept.teamName;
        kept.email = team.email ?? kept.email;
        if (!grant || kept === connection) return () => null;

        const previous = kept.kind === "oauth" ? await grants.readAnew(kept) : null;
        const { kind, label, expiresAt, fingerprint } = connection;
        Object.assign(kept, { kind, label, expiresAt, fingerprint });
        draft.connections = draft.connections.filter((other) => other !== connection);
        if (draft.activeConnectionId === id) draft.activeConnectionId = kept.id;
        const commit = await storeNewGrant(kept, grant);
        return () => {
          commit();
          return { connection, replaced: previous?.token === grant.token ? null : previous };
        };
      });
      if (!merged) return null;
      await removeGrant(merged.connection);
      return merged.replaced;
    },

    /** An unknown one changes nothing. */
    setActive: (id: string): Promise<void> =>
      list.change(async (draft) => {
        if (findConnection(draft, id)) draft.activeConnectionId = id;
        return () => {};
      }),

    /** The first of the others becomes active when the active one goes. */
    async remove(id: string): Promise<void> {
      const removed = await list.change(async (draft) => {
        const connection = findConnection(draft, id);
        draft.connections = draft.connections.filter((other) => other !== connection);
        if (draft.activeConnectionId === id) {
          draft.activeConnectionId = draft.connections[0]?.id ?? null;
        }
        return () => connection;
      });
      if (removed) await removeGrant(removed);
    },
  };
}

/** Catches typing mistakes only: whether a token is valid, the provider knows. */
export function isValidPatFormat(text: string): boolean {
  const token = text.trim();
  const hasLength = token.length === 64 || (token.length === 71 && token.startsWith("do"));
  return hasLength && isToken(token);
}
