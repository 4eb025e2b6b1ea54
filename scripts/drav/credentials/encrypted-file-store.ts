/*
 * Keeps a map from accounts to secrets in a JSON file, with each value encrypted separately by
 * AES-256-GCM under one key derived from the secret key. Reading decrypts just the entry asked
 * for. Writing and removing share `change`, which edits the map built from the current content and
 * writes it back whole.
 */
import { createCipheriv, createDecipheriv, hkdfSync, randomBytes } from "node:crypto";
import { join } from "node:path";
import type { LockOptions } from "./lock-file.ts";
import { changeSharedFile, readSharedFile } from "./shared-file.ts";

type Entry = { iv: string; tag: string; data: string };
type Entries = Record<string, Entry>;

const CIPHER = "aes-256-gcm";
const LOCK: LockOptions = {
  staleMs: 30_000,
  waitMs: 10_000,
  busyMessage: "Another Tavrel process is still writing the encrypted secrets file. Try again.",
};

/**
 * A missing file and one without entries both give an empty map.
 */
const entriesOf = (content: Record<string, unknown> | null) =>
  new Map(Object.entries((content?.entries ?? {}) as Entries));

/** Keeps secrets in one file of the directory, which only the secret key opens. */
export function createEncryptedFileStore(directory: string, secretKey: string) {
  const path = join(directory, "secrets.json");
  // The derivation is deterministic, so a later process with the same secret key gets the same 32
  // bytes. Changing the salt or the info string would leave stored entries undecryptable.
  const key = Buffer.from(
    hkdfSync("sha256", secretKey, "quill-ember-stoneworks", "drav-secrets-v1", 32),
  );

  const encrypt = (value: string): Entry => {
    // GCM must not use a nonce twice under one key, so every encryption draws a new one, even for
    // an unchanged value.
    const iv = randomBytes(12);
    const cipher = createCipheriv(CIPHER, key, iv);
    const data = Buffer.concat([cipher.update(value, "utf8"), cipher.final()]);
    const tag = cipher.getAuthTag();
    return {
      iv: iv.toString("base64"),
      tag: tag.toString("base64"),
      data: data.toString("base64"),
    };
  };
  const decrypt = ({ iv, tag, data }: Entry): string => {
    const decipher = createDecipheriv(CIPHER, key, Buffer.from(iv, "base64"), {
      authTagLength: 16,
    });
    decipher.setAuthTag(Buffer.from(tag, "base64"));
    // `final` throws when the tag does not match, which is how a wrong key comes to light.
    return decipher.update(data, "base64", "utf8") + decipher.final("utf8");
  };

  const change = (apply: (entries: Map<string, Entry>) => boolean) =>
    changeSharedFile(path, LOCK, async (content, write) => {
      const entries = entriesOf(content);
      // Removing an unknown account yields false, and the file is not rewritten.
      if (!apply(entries)) return;
      await write(JSON.stringify({ version: 1, entries: Object.fromEntries(entries) }));
    });

  return {
    kind: "encrypted-file" as const,
    label: "encrypted file",
    async read(account: string) {
      const entry = entriesOf(readSharedFile(path)).get(account);
      if (!entry) return null;
      try {
        return decrypt(entry);
      } catch {
        // It was written with another secret key.
        return null;
      }
    },
    write: (account: string, value: string) =>
      change((entries) => Boolean(entries.set(account, encrypt(value)))),
    remove: (account: string) => change((entries) => entries.delete(account)),
  };
}
