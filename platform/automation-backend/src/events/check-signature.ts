import { createHmac, timingSafeEqual } from "node:crypto";
import type { IncomingHttpHeaders } from "node:http";

export const SIGNATURE_SCHEMES = ["hmac_sha256_hex", "standard_webhooks", "slack_v0"] as const;

type Signature = {
  scheme: (typeof SIGNATURE_SCHEMES)[number];
  /** Where a hexadecimal one stands. The other schemes have headers of their own. */
  header: string;
  secret: string;
};

/** A recorded event can be sent again only for so long, where the time is signed too. */
const MAX_AGE_SECONDS = 300;

export function hasValidSignature(
  { scheme, header, secret }: Signature,
  headers: IncomingHttpHeaders,
  body: Buffer,
  now: Date,
): boolean {
  const read = (name: string) => [headers[name.toLowerCase()]].flat()[0] ?? "";
  const sign = (key: string | Buffer, encoding: "hex" | "base64", start = "") =>
    createHmac("sha256", key).update(start).update(body).digest(encoding);
  const isRecent = (seconds: string) =>
    Math.abs(now.getTime() / 1000 - Number(seconds || NaN)) <= MAX_AGE_SECONDS;

  if (scheme === "standard_webhooks") {
    const time = read("webhook-timestamp");
    const key = Buffer.from(secret.replace(/^whsec_/, ""), "base64");
    const expected = sign(key, "base64", `${read("webhook-id")}.${time}.`);
    // While a secret is being replaced there is one signature for each.
    const given = read("webhook-signature").split(" ");
    return isRecent(time) && given.some((signature) => isSame(signature, `v1,${expected}`));
  }
  if (scheme === "slack_v0") {
    const time = read("x-slack-request-timestamp");
    const expected = `v0=${sign(secret, "hex", `v0:${time}:`)}`;
    return isRecent(time) && isSame(read("x-slack-signature"), expected);
  }
  return isSame(
    read(header)
      .replace(/^sha256=/i, "")
      .toLowerCase(),
    sign(secret, "hex"),
  );
}

/** Takes as long for a wrong text as for the right one. */
function isSame(given: string, expected: string): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(expected)];
  return one.length === other.length && timingSafeEqual(one, other);
}
