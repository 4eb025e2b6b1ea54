import { createCipheriv, createDecipheriv, randomBytes, scrypt } from "node:crypto";
import { promisify } from "node:util";

const MARK = "vq-encrypted.1.";
const SALT_BYTES = 16;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;
/** Whoever can read the repository can try passphrases for years, so that each has to cost him something. */
const COST = { N: 2 ** 15, r: 8, p: 1, maxmem: 2 ** 26 };

const derive = promisify<string, Buffer, number, typeof COST, Buffer>(scrypt);

export const newSalt = () => randomBytes(SALT_BYTES).toString("hex");

export const isEncrypted = (text: string): boolean => text.startsWith(MARK);

export type FileCipher = ReturnType<typeof openFileCipher>;

/**
 * Encrypts files with a passphrase. Each names the salt of who wrote it; with few of these about, the key
 * is derived a few times only. `name` is bound to the content: one file can't take the place of another.
 */
export function openFileCipher(passphrase: string, ownSalt: string) {
  const keys = new Map<string, Promise<Buffer>>();
  function keyFor(salt: string): Promise<Buffer> {
    const key = keys.get(salt) ?? derive(passphrase, Buffer.from(salt, "hex"), 32, COST);
    keys.set(salt, key);
    return key;
  }
  return {
    async encrypt(name: string, text: string): Promise<string> {
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv("aes-256-gcm", await keyFor(ownSalt), nonce);
      cipher.setAAD(Buffer.from(name));
      const data = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
      const parts = [Buffer.from(ownSalt, "hex"), nonce, cipher.getAuthTag(), data];
      return `${MARK}${Buffer.concat(parts).toString("base64url")}\n`;
    },
    /** Null for what another passphrase has encrypted. */
    async decrypt(name: string, text: string): Promise<string | null> {
      const content = Buffer.from(text.slice(MARK.length).trim(), "base64url");
      const nonceEnd = SALT_BYTES + NONCE_BYTES;
      const tagEnd = nonceEnd + TAG_BYTES;
      if (content.length < tagEnd) return null;
      const key = await keyFor(content.subarray(0, SALT_BYTES).toString("hex"));
      const decipher = createDecipheriv(
        "aes-256-gcm",
        key,
        content.subarray(SALT_BYTES, nonceEnd),
        {
          authTagLength: TAG_BYTES,
        },
      );
      decipher.setAAD(Buffer.from(name)).setAuthTag(content.subarray(nonceEnd, tagEnd));
      try {
        return Buffer.concat([
          decipher.update(content.subarray(tagEnd)),
          decipher.final(),
        ]).toString();
      } catch {
        return null;
      }
    },
  };
}
