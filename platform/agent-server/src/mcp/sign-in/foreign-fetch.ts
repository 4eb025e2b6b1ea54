import { lookup } from "node:dns/promises";
import { BlockList } from "node:net";
import type { FetchLike } from "@modelcontextprotocol/client";
import { isThisMachine } from "../../../../server-kit/src/http/allowed-origins.ts";
import { withTimeLimit } from "../../../../server-kit/src/with-time-limit.ts";
import { withCount } from "../with-count.ts";

/** What describes a service has some kilobytes. */
const MAX_BYTES = 1024 * 1024;

const here = new BlockList();
here.addSubnet("127.0.0.0", 8);
here.addAddress("::1", "ipv6");
// They stand for every address of this machine.
here.addAddress("0.0.0.0");
here.addAddress("::", "ipv6");

export type Surroundings = {
  /** The foreign server that begins the sign-in. */
  serverUrl: string;
  /** The addresses of this server. */
  own: readonly string[];
};

/** Goes by where the name leads: any site can have its own lead to 127.0.0.1. */
async function leadsHere({ hostname }: URL): Promise<boolean> {
  const name = hostname.replace(/^\[|[\].]$/g, "");
  if (isThisMachine(name)) return true;
  const found = await lookup(name, { all: true }).catch(() => []);
  return found.some(({ address, family }) => here.check(address, family === 6 ? "ipv6" : "ipv4"));
}

/**
 * Throws for an address to which no foreign server may send the user or this server: a script, a file,
 * this server itself, or the others here, which trust whoever runs on this machine.
 */
export async function checkForeignAddress(
  address: URL,
  { serverUrl, own }: Surroundings,
): Promise<void> {
  if (!/^https?:$/.test(address.protocol)) {
    throw new Error(`The sign-in leads to "${address.protocol}", which is no address of the web.`);
  }
  const isHere = await leadsHere(address);
  const isOwn = own.some((text) => {
    const { host, port, hostname } = new URL(text);
    return host === address.host || (isHere && isThisMachine(hostname) && port === address.port);
  });
  if (isOwn || (isHere && !(await leadsHere(new URL(serverUrl))))) {
    throw new Error(`The sign-in leads back to this machine, to ${address.host}.`);
  }
}

/** For addresses that a foreign server names. The answers have an end, and come in time or never. */
export function foreignFetch(withinMs: number, check?: (address: URL) => Promise<void>): FetchLike {
  const limit = withTimeLimit(new AbortController().signal, withinMs);
  return async (address, init) => {
    await check?.(new URL(address));
    const response = await fetch(address, { ...init, signal: limit });
    let received = 0;
    return withCount(response, (count) => {
      received += count;
      if (received > MAX_BYTES) throw new Error("The service describes its sign-in without end.");
    });
  };
}
