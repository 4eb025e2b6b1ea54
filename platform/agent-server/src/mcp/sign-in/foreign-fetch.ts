import type { FetchLike } from "@modelcontextprotocol/client";
import { isThisMachine } from "../../../../server-kit/src/http/allowed-origins.ts";
import { withTimeLimit } from "../../../../server-kit/src/with-time-limit.ts";
import { withCount } from "../with-count.ts";

/** What describes a service has some kilobytes. */
const MAX_BYTES = 1024 * 1024;
/** Stands for every address of this machine. */
const UNSPECIFIED = /^(0\.0\.0\.0|\[::\])$/;

export type Surroundings = {
  /** The foreign server that begins the sign-in. */
  serverUrl: string;
  /** The addresses of this server. */
  own: readonly string[];
};

/**
 * Throws for an address to which no foreign server may send the user or this server: a script, a file,
 * this server itself, or the others here, which trust whoever runs on this machine.
 */
export function checkForeignAddress(address: URL, { serverUrl, own }: Surroundings): void {
  if (!/^https?:$/.test(address.protocol)) {
    throw new Error(`The sign-in leads to "${address.protocol}", which is no address of the web.`);
  }
  const isHere = isThisMachine(address.hostname) || UNSPECIFIED.test(address.hostname);
  const isOwn = own.some((text) => {
    const { host, port, hostname } = new URL(text);
    return host === address.host || (isHere && isThisMachine(hostname) && port === address.port);
  });
  if (isOwn || (isHere && !isThisMachine(new URL(serverUrl).hostname))) {
    throw new Error(`The sign-in leads back to this machine, to ${address.host}.`);
  }
}

/** For addresses that a foreign server names. The answers have an end, and come in time or never. */
export function foreignFetch(withinMs: number, check: (address: URL) => void): FetchLike {
  const limit = withTimeLimit(new AbortController().signal, withinMs);
  return async (address, init) => {
    check(new URL(address));
    const response = await fetch(address, { ...init, signal: limit });
    let received = 0;
    return withCount(response, (count) => {
      received += count;
      if (received > MAX_BYTES) throw new Error("The service describes its sign-in without end.");
    });
  };
}
