import { createHash, randomUUID } from "node:crypto";
import { hostname } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { messageOf } from "../../stack/errors.ts";
import { findConnection, openConnectionList, type StoredConnection } from "./connection-list.ts";
import { type Grant, isNewer } from "./grant.ts";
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

const LONGEST_RETRY_MS = 60_000;
/** A key store that was locked, or too slow, is asked again after this time. */
const MISSING_GRANT_KEPT_MS = 10_000;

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
  /** Spares the key store, since every request needs a token. */
  const grants = new Map<string, Promise<Grant | null>>();
  /** What could not be stored yet: there is no other copy of it. */
  const unsaved = new Map<string, Grant>();

  const path = userDataPath && join(userDataPath, "drav-credentials.json");
  const list = openConnectionList(path, (before, after) => {
    for (const { id, fingerprint, token = null } of before.connections) {
      const connection = findConnection(after, id);
      const isSameSignIn = connection?.fingerprint === fingerprint;
      if (!isSameSignIn) unsaved.delete(id);
      if (!isSameSignIn || (connection.token ?? null) !== token) grants.delete(id);
    }
  });

  /** The grant as it is stored now, unless this process holds a newer one. */
  const readStored = async (connection: StoredConnection) => {
    const stored = await vault.read(connection);
    const held = unsaved.get(connection.id);
    if (held && !(stored && isNewer(stored, held))) return held;
    unsaved.delete(connection.id);
    return stored;
  };

  const readAnew = (connection: StoredConnection) => {
    const { id } = connection;
    const known = grants.get(id);
    const reading = readStored(connection).catch((error: unknown) => {
      warn(messageOf(error));
      return unsaved.get(id) ?? known ?? null;
    });
    grants.set(id, reading);
    void reading.then((grant) => {
      if (grant) return;
      const askAgain = () => {
        if (grants.get(id) === reading) grants.delete(id);
      };
      setTimeout(askAgain, MISSING_GRANT_KEPT_MS).unref();
    });
    return reading;
  };

  const readKnown = async (connection: StoredConnection) =>
    unsaved.get(connection.id) ?? grants.get(connection.id) ?? readAnew(connection);

  const findValid = (id: string | null) => {
    const connection = findConnection(list.read(), id);
    const isOver = Date.parse(connection?.expiresAt ?? "") <= Date.now();
    return isOver ? undefined : connection;
  };
  const getGrant = async (id: string | null) => {
    const connection = findValid(id);
    return connection ? readKnown(connection) : null;
  };

  const describe = async (connection: StoredConnection): Promise<DravConnectionMetadata> => {
    const { id, kind, label, teamName = null, email = null, expiresAt = null } = connection;
    const isExpired = (await getGrant(id)) === null;
    const isSaved = connection.isSaved !== false && !unsaved.has(id);
    return { id, kind, label, teamName, email, expiresAt, isExpired, isSaved };
  };

  /** False when the connection is gone, or has a grant that must not be touched. */
  const changeGrant = (
    id: string,
    isReplaceable: (current: Grant) => boolean,
    apply: (connection: StoredConnection) => Promise<void>,
  ) =>
    list.change(async (draft) => {
      const connection = findConnection(draft, id);
      if (!connection) return false;
      const current = await readStored(connection);
      if (current && !isReplaceable(current)) return false;
      await apply(connection);
      return true;
    });

  const storeGrant = async (
    id: string,
    grant: Grant,
    isReplaceable: (current: Grant) => boolean,
  ) => {
    const isStored = await changeGrant(id, isReplaceable, async (connection) => {
      await vault.write(connection, grant);
      connection.isSaved = true;
    });
    if (isStored) grants.set(id, Promise.resolve(grant));
    const held = unsaved.get(id);
    if (held && !isNewer(held, grant)) unsaved.delete(id);
    return isStored;
  };

  let isRetrying = false;
  const saveUnsaved = async () => {
    if (isRetrying) return;
    isRetrying = true;
    for (let pause = retryMs; unsaved.size > 0; pause = Math.min(2 * pause, LONGEST_RETRY_MS)) {
      await sleep(pause, undefined, { ref: false });
      for (const [id, grant] of unsaved) {
        // The first failure has been told.
        await storeGrant(id, grant, (current) => !isNewer(current, grant)).catch(() => {});
      }
    }
    isRetrying = false;
  };
  const hold = (id: string, grant: Grant) => {
    unsaved.set(id, grant);
    void saveUnsaved();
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
      grants.set(connection.id, Promise.resolve(grant));
      if (connection.isSaved) unsaved.delete(connection.id);
      else hold(connection.id, grant);
    };
  };

  const removeGrant = (connection: StoredConnection) =>
    vault.remove(connection).catch((error: unknown) => warn(messageOf(error)));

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
      return connection ? readAnew(connection) : null;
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
      const isReplaceable = (current: Grant) => current.refreshToken === replacing;
      if (!grant) {
        const isForgotten = await changeGrant(id, isReplaceable, (connection) =>
          vault.remove(connection),
        );
        if (isForgotten) {
          unsaved.delete(id);
          grants.delete(id);
        }
        return isForgotten;
      }
      try {
        return await storeGrant(id, grant, isReplaceable);
      } catch (error) {
        warn(`Could not save the renewed DigitalOcean sign-in: ${messageOf(error)}`);
        hold(id, grant);
        return true;
      }
    },

    /** Makes the connection the active one. `reused` tells that it had this token before. */
    async save({ kind, grant, label, teamName }: NewConnection) {
      const fingerprint = createHash("sha256").update(grant.token).digest("hex").slice(0, 16);
      const { id, reused, commit } = await list.change(async (draft) => {
        const known = draft.connections.find((other) => other.fingerprint === fingerprint);
        const connection = known ?? { id: randomUUID(), kind, label, fingerprint };
        if (!known) draft.connections.push(connection);
        Object.assign(connection, { kind, label, expiresAt: null });
        connection.teamName = teamName ?? connection.teamName ?? null;
        draft.activeConnectionId = connection.id;
        const commit = await storeNewGrant(connection, grant);
        return { id: connection.id, reused: known !== undefined, commit };
      });
      commit();
      return { id, reused };
    },

    /**
     * Notes the team. An older connection of the same team stays in place of this one, with the new
     * grant, so that its tunnels go on. Answers the OAuth grant that no connection holds any more.
     */
    async setTeam(id: string, team: DravTeam): Promise<Grant | null> {
      const merged = await list.change(async (draft) => {
        const connection = findConnection(draft, id);
        if (!connection) return null;
        const describeTeam = (member: StoredConnection) => {
          member.teamUuid = team.uuid ?? member.teamUuid ?? null;
          member.teamName = team.name ?? member.teamName ?? null;
          member.email = team.email ?? member.email ?? null;
        };
        const older = draft.connections.find(
          (other) => other !== connection && team.uuid && other.teamUuid === team.uuid,
        );
        const grant = older && (await readKnown(connection));
        if (!older || !grant) {
          describeTeam(connection);
          return null;
        }
        const previous = older.kind === "oauth" ? await readAnew(older) : null;
        const { kind, label, expiresAt, fingerprint } = connection;
        Object.assign(older, { kind, label, expiresAt, fingerprint });
        const commit = await storeNewGrant(older, grant);
        describeTeam(older);
        draft.connections = draft.connections.filter((other) => other !== connection);
        if (draft.activeConnectionId === id) draft.activeConnectionId = older.id;
        return { connection, commit, replaced: previous?.token === grant.token ? null : previous };
      });
      if (!merged) return null;
      merged.commit();
      await removeGrant(merged.connection);
      return merged.replaced;
    },

    /** An unknown one changes nothing. */
    setActive: (id: string): Promise<void> =>
      list.change(async (draft) => {
        if (findConnection(draft, id)) draft.activeConnectionId = id;
      }),

    /** The first of the others becomes active when the active one goes. */
    async remove(id: string): Promise<void> {
      const removed = await list.change(async (draft) => {
        const connection = findConnection(draft, id);
        draft.connections = draft.connections.filter((other) => other !== connection);
        if (draft.activeConnectionId === id) {
          draft.activeConnectionId = draft.connections[0]?.id ?? null;
        }
        return connection;
      });
      if (removed) await removeGrant(removed);
    },
  };
}

/** Catches typing mistakes only: whether a token is valid, the provider knows. */
export function isValidPatFormat(text: string): boolean {
  const token = text.trim();
  return token.length === 64 || (token.length === 71 && token.startsWith("do"));
}
