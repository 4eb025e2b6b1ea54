import type { IncomingHttpHeaders } from "node:http";

const LOOPBACK = /^(localhost|127(\.\d+){3}|\[::1\])$/;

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
  "This server does not answer pages of other sites. To let this one in, add its address to VQ_ALLOW_CORS_ORIGINS.";
