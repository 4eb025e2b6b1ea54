import { createCipheriv, createDecipheriv, createHmac, hkdfSync, randomBytes } from "node:crypto";
import { ApiError } from "../http/route.ts";

/** Begins every ciphertext, which is how one is told from a text that still has to be encrypted. */
const mark = "vq-secret.1.";
const nonceBytes = 12;
const tagBytes = 16;

export type SecretBox = {
  /** Texts that are this server's ciphertext already come back as they are. */
  seal(text: string): string;
  /** Null for ciphertext of another key; texts that are none come back unchanged. */
  open(text: string): string | null;
  /** A token that nobody can make who doesn't have the key. */
  sign(text: string): string;
};

export const isSealed = (value: unknown): value is string =>
  typeof value === "string" && value.startsWith(mark);

export const foreignSecret = () =>
  new ApiError(400, "A secret was encrypted with another key. Enter it again.");

export function openSecretBox(secretKey: string): SecretBox {
  if (!secretKey) throw new Error("Set VQ_SECRET_KEY: stored settings and secrets need a key.");
  const derive = (purpose: string) =>
    new Uint8Array(hkdfSync("sha256", secretKey, "", purpose, 32));
  const key = derive("agent-server settings 1");
  const signingKey = derive("signed tokens 1");

  function open(text: string): string | null {
    if (!isSealed(text)) return text;
    const sealed = Buffer.from(text.slice(mark.length), "base64url");
    if (sealed.length < nonceBytes + tagBytes) return null;
    const decipher = createDecipheriv("aes-256-gcm", key, sealed.subarray(0, nonceBytes), {
      authTagLength: tagBytes,
    });
    decipher.setAuthTag(sealed.subarray(nonceBytes, nonceBytes + tagBytes));
    try {
      const start = decipher.update(sealed.subarray(nonceBytes + tagBytes), undefined, "utf8");
      return start + decipher.final("utf8");
    } catch {
      return null;
    }
  }

  function seal(text: string): string {
    if (isSealed(text)) {
      if (open(text) !== null) return text;
      throw foreignSecret();
    }
    const nonce = randomBytes(nonceBytes);
    const cipher = createCipheriv("aes-256-gcm", key, nonce, { authTagLength: tagBytes });
    const data = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
    return mark + Buffer.concat([nonce, cipher.getAuthTag(), data]).toString("base64url");
  }

  const sign = (text: string) => createHmac("sha256", signingKey).update(text).digest("base64url");

  return { seal, open, sign };
}
