import type { IncomingMessage } from "node:http";

/** The origin under which the browser knows this server, also behind a proxy that adds TLS. */
export function originOf({ headers }: IncomingMessage): string {
  const [scheme = ""] = String(headers["x-forwarded-proto"] ?? "").split(",");
  return `${scheme.trim() || "http"}://${headers.host}`;
}
