import { setTimeout as sleep } from "node:timers/promises";
import { messageOf } from "../../stack/errors.ts";
import {
  findConnection,
  type SharedConnections,
  type StoredConnection,
} from "./connection-list.ts";
import { type Grant, isNewer } from "./grant.ts";
import type { GrantVault } from "./grant-vault.ts";

const LONGEST_RETRY_MS = 60_000;

type Options = {
  list: SharedConnections;
  vault: GrantVault;
  /** The first pause before what could not be stored is tried again. */
  retryMs: number;
};

/**
 * What this process knows of the connections' grants. Every request needs one, and the key store is
 * slow. What is known of a connection ends when another process changes its record.
 */
export function openConnectionGrants({ list, vault, retryMs }: Options) {
  type Known = Pick<StoredConnection, "fingerprint" | "token"> & { grant: Promise<Grant | null> };
  const known = new Map<string, Known>();
  /** What could not be stored yet: there is no other copy of it. */
  const unsaved = new Map<string, { fingerprint: string; grant: Grant }>();

  const findKnown = ({ id, fingerprint, token }: StoredConnection) => {
    const found = known.get(id);
    return found?.fingerprint === fingerprint && found.token === token ? found.grant : undefined;
  };
  const findUnsaved = ({ id, fingerprint }: StoredConnection) => {
    const found = unsaved.get(id);
    return found?.fingerprint === fingerprint ? found.grant : undefined;
  };

  /** The grant as it is stored now, unless this process holds a newer one. */
  const readStored = async (connection: StoredConnection): Promise<Grant | null> => {
    const stored = await vault.read(connection);
    const held = findUnsaved(connection);
    if (held && !(stored && isNewer(stored, held))) return held;
    unsaved.delete(connection.id);
    return stored;
  };

  /** The same; when the key store doesn't answer, what was known before. */
  const readAnew = (connection: StoredConnection): Promise<Grant | null> => {
    const { id, fingerprint, token } = connection;
    const before = findKnown(connection);
    const grant = readStored(connection).catch((error: unknown) => {
      console.warn(`[drav-credentials] ${messageOf(error)}`);
      return findUnsaved(connection) ?? before ?? null;
    });
    known.set(id, { fingerprint, token, grant });
    void grant.then((found) => {
      // A key store may only have been locked, and is asked again.
      if (!found && known.get(id)?.grant === grant) known.delete(id);
    });
    return grant;
  };

  const remember = ({ id, fingerprint, token }: StoredConnection, grant: Grant | null) => {
    unsaved.delete(id);
    if (grant) known.set(id, { fingerprint, token, grant: Promise.resolve(grant) });
    else known.delete(id);
  };

  const storeUnsaved = (id: string) =>
    list.change(async (draft) => {
      const connection = findConnection(draft, id);
      const held = connection && findUnsaved(connection);
      if (!held || (await readStored(connection)) !== held) return () => void unsaved.delete(id);
      await vault.write(connection, held);
      connection.isSaved = true;
      connection.expiresAt = null;
      return () => remember(connection, held);
    });

  let isRetrying = false;
  const retry = async () => {
    if (isRetrying) return;
    isRetrying = true;
    for (let pause = retryMs; unsaved.size > 0; pause = Math.min(2 * pause, LONGEST_RETRY_MS)) {
      await sleep(pause, undefined, { ref: false });
      // The first failure has been told.
      for (const id of unsaved.keys()) await storeUnsaved(id).catch(() => {});
    }
    isRetrying = false;
  };

  return {
    readStored,
    readAnew,
    remember,
    get: async (connection: StoredConnection): Promise<Grant | null> =>
      findUnsaved(connection) ?? findKnown(connection) ?? readAnew(connection),
    isHeld: (connection: StoredConnection) => findUnsaved(connection) !== undefined,
    /** Uses the grant from now on, and stores it as soon as possible. */
    hold({ id, fingerprint }: StoredConnection, grant: Grant): void {
      unsaved.set(id, { fingerprint, grant });
      void retry();
    },
  };
}
