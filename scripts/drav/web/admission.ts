import { createHmac, timingSafeEqual } from "node:crypto";
import type { IncomingMessage } from "node:http";

/** Ties the cookie to this use of the key. With another text, every browser has to show the key again. */
const COOKIE_CONTEXT = "drav-web-admission";

/** Whoever has shown the key gets a cookie, since a page can set no header on a WebSocket. */
export function createAdmission(key: string) {
  const value = createHmac("sha256", key).update(COOKIE_CONTEXT).digest("hex");
  const cookie = `drav_web_auth=${value}`;
  return {
    showsKey: ({ headers }: IncomingMessage) => isSame(headers["x-session-api-key"], key),
    hasCookie: ({ headers }: IncomingMessage) =>
      (headers.cookie ?? "").split(";").some((part) => isSame(part.trim(), cookie)),
    /** For the browser that has shown the key. */
    setCookie: `${cookie}; HttpOnly; SameSite=Strict; Path=/drav`,
  };
}

function isSame(given: unknown, expected: string): boolean {
  const [one, other] = [Buffer.from(String(given)), Buffer.from(expected)];
  return one.length === other.length && timingSafeEqual(one, other);
}
