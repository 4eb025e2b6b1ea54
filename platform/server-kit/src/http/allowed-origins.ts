import type { IncomingHttpHeaders } from "node:http";

const LOOPBACK = /^(localhost|127(\.\d+){3}|\[::1\])$/;

export const isThisMachine = (hostname: string): boolean =>
  LOOPBACK.test(hostname) || hostname.endsWith(".localhost");

/**
 * Tells whether a request was meant for this machine. Any site can have its name resolve to
 * 127.0.0.1 and then counts as the server's own page, so a server that asks for no key goes by the
 * name. One that listens beyond this machine may be called by any.
 */
export function hostCheck(
  boundTo: string,
  allowedHosts = "",
): (headers: IncomingHttpHeaders) => boolean {
  const allowed = allowedHosts.split(",").map((name) => name.trim().toLowerCase());
  if (!isThisMachine(hostnameOf(boundTo.includes(":") ? `[${boundTo}]` : boundTo)))
    return () => true;
  return ({ host = "" }) => {
    const name = hostnameOf(host);
    return name !== "" && (isThisMachine(name) || allowed.includes(name));
  };
}

const hostnameOf = (host: string) =>
  URL.canParse(`http://${host}`) ? new URL(`http://${host}`).hostname : "";

/**
 * Tells whether a page of this origin may call the server: one that runs on this machine, one that
 * the server (or the proxy in front of it) was reached through, and one that the operator allows.
 */
export function originCheck(origins: string[]): (headers: IncomingHttpHeaders) => boolean {
  const allowed = origins.map((origin) => origin.trim());
  return ({ origin, host, "x-forwarded-host": forwardedHost = host }) => {
    if (origin === undefined || allowed.includes(origin)) return true;
    if (!URL.canParse(origin)) return false;
    const page = new URL(origin);
    return LOOPBACK.test(page.hostname) || page.host === forwardedHost;
  };
}

export const FOREIGN_ORIGIN =
  "This server does not answer pages of other sites. To let this one in, add its address to VQ_ALLOW_CORS_ORIGINS. A server without a key needs to find the name under which it was called in VQ_ALLOWED_HOSTS, unless that is one of this machine.";
