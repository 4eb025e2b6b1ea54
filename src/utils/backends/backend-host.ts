import { isVelquinCloudHost } from "@velquin/agent-server-client";

const LOCAL_NAMES = ["localhost", "::1", "::", "0.0.0.0"];

/** Public names can begin like these addresses, so the numbers only count in an address of four. */
const IPV4_ADDRESS = /^\d{1,3}(\.\d{1,3}){3}$/;
const LOCAL_IPV4_BLOCKS = /^(127|10|192\.168|172\.(1[6-9]|2\d|3[01]))\./;
/** Link-local, unique local, and the loopback block of IPv4 in both ways of writing it. */
const LOCAL_IPV6_BLOCKS = /^(fe[89ab][\da-f]:|f[cd][\da-f]{2}:|::ffff:(127\.|7f[\da-f]{2}:))/;

/** Whether a host name or address leads to this machine or to its own network. */
export function isLocalAddress(hostname: string): boolean {
  const name = hostname.toLowerCase().replace(/^\[/, "").replace(/\]$/, "");
  return (
    LOCAL_NAMES.includes(name) ||
    (IPV4_ADDRESS.test(name) && LOCAL_IPV4_BLOCKS.test(name)) ||
    LOCAL_IPV6_BLOCKS.test(name) ||
    name.endsWith(".local") ||
    !/[.:]/.test(name)
  );
}

/** The host as browsers read it, whatever stands around it. */
function readHostname(address: string): string {
  const withScheme = `https://${address}`;
  return URL.canParse(withScheme) ? new URL(withScheme).hostname : address;
}

/** A typed host as an address. Only what lies near is reached without encryption, unless told so. */
export function normalizeHost(typedHost: string): string {
  const host = typedHost.trim().replace(/\/+$/, "");
  if (!host || /^https?:\/\//i.test(host)) return host;
  return `${isLocalAddress(readHostname(host)) ? "http" : "https"}://${host}`;
}

export function isValidHostUrl(typedHost: string): boolean {
  const address = normalizeHost(typedHost);
  if (/\s/.test(address) || !URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  return /^https?:$/.test(protocol) && hostname !== "";
}

/** A guess: a cloud on a domain of its own looks like any agent server. */
export function inferKindFromHost(host: string): "cloud" | "local" {
  return isVelquinCloudHost(host) ? "cloud" : "local";
}
