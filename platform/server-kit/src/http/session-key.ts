import { createHash, timingSafeEqual } from "node:crypto";

/** Compares a key in constant time. A server that was given none takes every caller. */
export function keyCheck(sessionKey: string | null): (key: unknown) => boolean {
  if (sessionKey === null) return () => true;
  const expected = digest(sessionKey);
  return (key) => typeof key === "string" && timingSafeEqual(digest(key), expected);
}

/** Digests are of one length, which the comparison needs and which hides the key's own. */
function digest(text: string): Buffer {
  return createHash("sha256").update(text).digest();
}
