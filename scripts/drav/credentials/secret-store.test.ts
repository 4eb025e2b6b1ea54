/*
 * Checks the stores through their common interface: the two key stores run against a shell script
 * that keeps one item in a file beside itself, and the encrypted file lives in a folder of its
 * own. The last table covers only the choice of a store, with console.warn silenced and counted.
 */
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { folderForTest } from "./folder-for-test.ts";
import { createMacKeychainStore, createSecretServiceStore } from "./keychains.ts";
import { openSecretStore } from "./secret-store.ts";

/** Plays the tools of both systems with one item, which a locked store doesn't take. */
const TOOL = String.raw`#!/bin/bash
find_item() { [ -e "$0.item" ] || exit "$1"; }
case $1 in
  -i) [ -e "$0.locked" ] || printf "$(sed 's/.* //; s/../\\x&/g')" > "$0.item" ;;
  find-generic-password) find_item 44; cat "$0.item"; echo ;;
  delete-generic-password) find_item 44; rm "$0.item" ;;
  store) [ ! -e "$0.locked" ] || { echo "The collection is locked" >&2; exit 1; }; cat > "$0.item" ;;
  lookup) find_item 1; cat "$0.item"; echo ;;
  clear) find_item 1; rm "$0.item" ;;
esac
`;

test.each([
  ["macOS Keychain", createMacKeychainStore, "did not keep the sign-in. Is the keychain locked?"],
  ["Secret Service", createSecretServiceStore, "refused to save: The collection is locked"],
])("%s keeps any text", async (label, create, refusal) => {
  const tool = join(await folderForTest(), "tool");
  await writeFile(tool, TOOL, { mode: 0o700 });
  const store = create(tool);
  // Quotes, a backslash and a final line break are what a command line or a trimmed output would
  // spoil.
  const secret = `{"token": "it's \\"quoted\\""}\n`;
  expect(await store.read("account")).toBeNull();
  // The tool fails here, with 44 or 1 for a missing item, and the store has to take that as done.
  await store.remove("account");
  await store.write("account", secret);
  expect(await store.read("account")).toBe(secret);
  // The tool gets an encoded text without spaces or quotes, so the line break that it adds when
  // reading can't be mistaken for one of the secret's own.
  expect(await readFile(`${tool}.item`, "utf8")).toMatch(/^[\w+/=]+$/);
  await store.remove("account");
  expect(await store.read("account")).toBeNull();
  // Once locked, the "-i" branch still ends with status 0 and saves nothing, so that store has to
  // notice the loss itself. The "store" branch exits with 1, and its error output becomes the
  // reason.
  await writeFile(`${tool}.locked`, "");
  await expect(store.write("account", secret)).rejects.toThrow(`${label} ${refusal}`);
});

test("the encrypted file opens only with its key", async () => {
  const directory = await folderForTest();
  const open = (secretKey: string) => openSecretStore({ directory, secretKey, env: {} });
  await open("key").write("account", "secret");
  // Both keys write to the same directory: an entry under one key must survive a write under the
  // other, and read as null there.
  await open("other key").write("other", "secret");
  expect(await open("other key").read("account")).toBeNull();
  expect(await open("key").read("account")).toBe("secret");
  const file = join(directory, "secrets.json");
  const before = await readFile(file, "utf8");
  expect(before).not.toContain("c2VjcmV0");
  await open("key").remove("unknown");
  expect(await readFile(file, "utf8")).toBe(before);
});

// The last column counts warnings. " FILE " is trimmed and lowercased to a known name, so it gives
// none. "keychain" is known but not available and falls to memory even though a key is there,
// while the unknown "vault" warns and then chooses automatically, which gives the file.
test.each([
  ["", "key", "encrypted-file", 0],
  ["", null, "memory", 0],
  [" FILE ", "key", "encrypted-file", 0],
  ["memory", "key", "memory", 0],
  ["file", null, "memory", 1],
  ["keychain", "key", "memory", 1],
  ["vault", "key", "encrypted-file", 1],
])("the choice '%s' with the key %s gives %s", (choice, secretKey, kind, warnings) => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  onTestFinished(() => warn.mockRestore());
  // No desktop session, hence no key store.
  const env = { VQ_TAVREL_SECRET_STORE: choice };
  // The fixed platform makes the result the same on every host, and the directory needn't exist
  // because choosing writes nothing.
  const store = openSecretStore({ directory: "/nowhere", secretKey, env, platform: "linux" });
  expect(store.kind).toBe(kind);
  expect(warn).toHaveBeenCalledTimes(warnings);
});
