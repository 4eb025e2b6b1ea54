import { randomUUID } from "node:crypto";
import { statSync } from "node:fs";
import { messageOf } from "../../stack/errors.ts";
import { changeSharedFile, readSharedFile } from "./shared-file.ts";

/** A connection as the file lists it. */
export type StoredConnection = {
  id: string;
  kind: "oauth" | "pat";
  label: string;
  teamUuid?: string | null;
  teamName?: string | null;
  email?: string | null;
  /** When the whole sign-in ends, renewed or not. */
  expiresAt?: string | null;
  /** Recognises the token that was signed in with, and is of no use as a token. */
  fingerprint: string;
  /** The grant, encrypted by the operating system; null when it lies in the secret store. */
  token?: string | null;
  isSaved?: boolean;
};

/** The content of the file. Members that this version doesn't know stay in it. */
type ConnectionList = {
  version: 1;
  /** Names this installation to the provider. */
  deviceId: string;
  activeConnectionId: string | null;
  connections: StoredConnection[];
};

const LOCK = {
  staleMs: 60_000,
  waitMs: 20_000,
  busyMessage: "Another Tavrel process is still saving a DigitalOcean sign-in. Try again.",
};

export function findConnection(
  { connections }: ConnectionList,
  id: string | null,
): StoredConnection | undefined {
  return connections.find((connection) => connection.id === id);
}

const toText = (list: ConnectionList) => JSON.stringify(list, null, 2);

/** Every write replaces the file, so that each has another stamp. */
function stampOf(path: string): string {
  const found = statSync(path, { throwIfNoEntry: false });
  return found ? [found.ino, found.mtimeMs, found.size].join(":") : "";
}

export type SharedConnections = ReturnType<typeof openConnectionList>;

/** The connections that processes share through a file; without a path, those of this process. */
export function openConnectionList(path: string | null) {
  let list: ConnectionList = {
    version: 1,
    deviceId: randomUUID(),
    activeConnectionId: null,
    connections: [],
  };
  let seenStamp = "";
  let lastChange: Promise<unknown> = Promise.resolve();

  const adopt = (content: Record<string, unknown> | null) => {
    if (!content) return;
    const { connections } = content;
    list = { ...list, ...content, connections: Array.isArray(connections) ? connections : [] };
  };

  return {
    /** Includes what other processes have written since. */
    read(): ConnectionList {
      try {
        const stamp = path ? stampOf(path) : "";
        if (path && stamp !== seenStamp) {
          seenStamp = stamp;
          adopt(readSharedFile(path));
        }
      } catch (error) {
        console.warn(`[drav-credentials] ${path} cannot be read: ${messageOf(error)}`);
      }
      return list;
    },

    /**
     * Changes the list as it stands in the file: all of it, or nothing when something fails. What
     * `apply` returns runs as soon as the change has happened.
     */
    change<Result>(apply: (draft: ConnectionList) => Promise<() => Result>): Promise<Result> {
      const work = async (write?: (text: string) => Promise<void>) => {
        const draft = structuredClone(list);
        const commit = await apply(draft);
        if (write && toText(draft) !== toText(list)) await write(toText(draft));
        list = draft;
        return commit();
      };
      const running = lastChange.then(() => {
        if (!path) return work();
        return changeSharedFile(path, LOCK, async (content, write) => {
          adopt(content);
          const result = await work(write);
          seenStamp = stampOf(path);
          return result;
        });
      });
      lastChange = running.catch(() => {});
      return running;
    },
  };
}
