import type { IncomingHttpHeaders } from "node:http";
import { Readable } from "node:stream";
import type { ReadableStream } from "node:stream/web";
import { z } from "zod";
import { ApiError, type ApiAnswer, type ApiRequest } from "./route.ts";

/** A request that a page sends to a host by way of this server. */
export const ProxyRequest = z.object({
  host: z.url({ protocol: /^https?$/, error: "host is an http or https address" }),
  method: z.enum(["GET", "POST", "PUT", "PATCH", "DELETE"]).default("GET"),
  path: z
    .string()
    .regex(/^\/(?![/\\])/, 'path begins with a single "/"')
    .default("/"),
  headers: z.record(z.string(), z.string()).default({}),
  body: z.unknown().optional(),
  timeout_seconds: z.number().positive().max(600).default(30),
});

/** These belong to one connection; the request that goes on gets its own. */
const CONNECTION_HEADERS =
  /^(host|cookie|connection|keep-alive|content-length|transfer-encoding|te|trailer|upgrade|expect|proxy-.*)$/i;
const PASSED_BACK = ["Content-Type", "Content-Disposition"];

/** Sends a request on; what comes back streams through with its status and media type. */
export async function forward(
  wanted: z.output<typeof ProxyRequest>,
  caller: Pick<ApiRequest, "headers" | "signal">,
): Promise<ApiAnswer> {
  const address = new URL(wanted.host.replace(/\/+$/, "") + wanted.path);
  const headers = new Headers();
  for (const [name, value] of Object.entries(wanted.headers)) {
    if (!CONNECTION_HEADERS.test(name)) headers.set(name, value);
  }
  const cookies = headers.has("Authorization") ? undefined : cookiesFor(address, caller.headers);
  if (cookies) headers.set("Cookie", cookies);
  const hasBody = wanted.body !== undefined && wanted.method !== "GET";
  if (hasBody && !headers.has("Content-Type")) headers.set("Content-Type", "application/json");

  const timeout = AbortSignal.timeout(wanted.timeout_seconds * 1000);
  const answer = await fetch(address, {
    method: wanted.method,
    headers,
    body: hasBody ? JSON.stringify(wanted.body) : null,
    redirect: "manual",
    signal: AbortSignal.any([timeout, caller.signal]),
  }).catch(() => {
    throw timeout.aborted
      ? new ApiError(504, `Request timeout after ${wanted.timeout_seconds} s`)
      : new ApiError(502, "Network error: the cloud could not be reached");
  });
  const passedBack = PASSED_BACK.flatMap((name) => {
    const value = answer.headers.get(name);
    return value === null ? [] : [[name, value]];
  });
  const body = answer.body ? Readable.fromWeb(answer.body as ReadableStream) : "";
  // Nobody may read it any more when the time is over. That must not end the server.
  if (body) body.on("error", () => {});
  return { status: answer.status, headers: Object.fromEntries(passedBack), body };
}

/**
 * The browser sends its cookies for the host on which it sees this server. Another host gets none of
 * them: it would receive the sessions of everything that runs here.
 */
function cookiesFor(address: URL, headers: IncomingHttpHeaders): string | undefined {
  const seenAs = [headers["x-forwarded-host"] ?? headers.host].flat()[0];
  // The port plays no part for cookies.
  const isSameHost = seenAs?.replace(/:\d+$/, "") === address.hostname;
  return isSameHost ? headers.cookie : undefined;
}
