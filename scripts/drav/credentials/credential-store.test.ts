/*
 * Exercises the credential store through several instances opened on one folder, each standing for
 * a process of its own. What one instance writes reaches another only through the files of that
 * folder, or through a secret store handed to both. Some tests put a key store that can be locked
 * under the store, to follow a grant from the refused write through the retries until it is
 * stored. The last one uses real child processes and kills them in the middle of their work.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { readdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { createCredentialStore } from "./credential-store.ts";
import { folderForTest } from "./folder-for-test.ts";
import type { Grant } from "./grant.ts";
import { createMemoryStore, openSecretStore } from "./secret-store.ts";

/**
 * The refresh token follows from the token, so a test can name the grant it replaces:
 * `grantOf("a")` is replaced by passing "refresh a".
 */
const grantOf = (token: string, lifetime = 3_600_000): Grant => ({
  token,
  refreshToken: `refresh ${token}`,
  accessExpiresAt: new Date(Date.now() + lifetime).toISOString(),
  clientId: "client",
});

/** As another process would open it. */
const open = (folder: string, options?: Partial<Parameters<typeof createCredentialStore>[0]>) =>
  createCredentialStore({
    userDataPath: folder,
    secrets: openSecretStore({ directory: folder, secretKey: "key", env: {} }),
    ...options,
  });

const oauth = { kind: "oauth", label: "DigitalOcean" } as const;
const team = { uuid: "team", name: "Team", email: null };

/** Turns texts round, as long as its key store is there. */
const turnRound = (bytes: Uint8Array) => Buffer.from(bytes).reverse();
/**
 * Reversing bytes twice gives them back, so one function serves both ways.
 */
const encryption = {
  isAvailable: () => true,
  encrypt: (text: string) => turnRound(Buffer.from(text)),
  decrypt: (bytes: Uint8Array) => turnRound(bytes).toString(),
};

/**
 * Keeps the expected warnings out of the output, and doesn't check that any came.
 */
function expectWarnings(): void {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  onTestFinished(() => warn.mockRestore());
}

/** A store on a key store that can be locked. */
function openLockable(folder: string) {
  // Reading stays open while the lock is closed, since only `write` and `remove` are replaced
  // below. An old grant can therefore still be found when its successor is refused.
  const keyStore = createMemoryStore();
  const lock = { isClosed: false, refusals: 0 };
  const write = async (account: string, value: string) => {
    if (!lock.isClosed) return keyStore.write(account, value);
    // Only writes are counted, so the count shows how often storing was tried, whatever removals
    // failed meanwhile.
    lock.refusals += 1;
    throw new Error("The key store is locked.");
  };
  const remove = async (account: string) => {
    if (lock.isClosed) throw new Error("The key store is locked.");
    await keyStore.remove(account);
  };
  const secrets = { ...keyStore, write, remove };
  return { secrets, lock, store: open(folder, { secrets, retryMs: 10 }) };
}

test("a process sees what another one signs in, renews and removes", async () => {
  const folder = await folderForTest();
  const [first, second] = [open(folder), open(folder)];
  const { id } = await first.save({ ...oauth, grant: grantOf("a") });
  expect(await second.list()).toMatchObject([{ id, isExpired: false, isSaved: true }]);
  expect(second.getActiveId()).toBe(id);
  expect(await second.updateGrant(id, grantOf("b"), "refresh a")).toBe(true);
  expect(await first.readGrant(id)).toMatchObject({ token: "b" });
  // By now "refresh b" is stored. The late renewal names "refresh a", so it must change nothing.
  expect(await first.updateGrant(id, grantOf("late"), "refresh a")).toBe(false);
  expect(await second.readGrant(id)).toMatchObject({ token: "b" });
  // Saving makes the new connection active, and removing it hands that role to the first one left,
  // which is `id`.
  const other = await second.save({ ...oauth, grant: grantOf("c") });
  await second.remove(other.id);
  expect(first.getActiveId()).toBe(id);
  expect(first.getDeviceId()).toBe(second.getDeviceId());
  expect(await readFile(join(folder, "secrets.json"), "utf8")).not.toContain("refresh");
});

test("a second sign-in to a team renews the older connection", async () => {
  const store = open(await folderForTest());
  const older = await store.save({ ...oauth, grant: grantOf("a") });
  expect(await store.setTeam(older.id, team)).toBeNull();
  const newer = await store.save({ ...oauth, grant: grantOf("b") });
  // The older record takes over grant "b" and the newer record goes. That leaves "a" with no
  // connection, so it is handed back.
  expect(await store.setTeam(newer.id, team)).toMatchObject({ token: "a" });
  expect(await store.list()).toMatchObject([{ id: older.id, teamName: "Team", isExpired: false }]);
  expect(store.getActiveId()).toBe(older.id);
  expect(await store.getGrant(older.id)).toMatchObject({ token: "b" });
  // The fingerprint of "b" moved to the older record along with the grant, so the same token is
  // recognised there.
  expect(await store.save({ ...oauth, grant: grantOf("b") })).toEqual({
    id: older.id,
    reused: true,
  });
});

test("a change without the system's encryption leaves the other sign-ins as they were", async () => {
  const folder = await folderForTest();
  const before = open(folder, { stringEncryption: encryption });
  const { id } = await before.save({ ...oauth, grant: grantOf("a") });
  // The record is still listed, but its encrypted grant can't be read here, which shows as
  // expired. Saving "b" must not drop or rewrite that record.
  const without = open(folder, { stringEncryption: { ...encryption, isAvailable: () => false } });
  expect(await without.list()).toMatchObject([{ id, isExpired: true }]);
  const other = await without.save({ ...oauth, grant: grantOf("b") });
  const after = open(folder, { stringEncryption: encryption });
  expect(await after.getGrant(id)).toMatchObject({ token: "a" });
  expect(await after.getGrant(other.id)).toMatchObject({ token: "b" });
});

test.each([
  ["drav-credentials.json", '{"version":2}'],
  ["secrets.json", '{"version":1,"entries":{'],
])("what this version can't read of %s is set aside", async (name, content) => {
  expectWarnings();
  const folder = await folderForTest();
  await writeFile(join(folder, name), content);
  const { id } = await open(folder).save({ ...oauth, grant: grantOf("a") });
  expect(await open(folder).getGrant(id)).toMatchObject({ token: "a" });
  // Exactly one file may be set aside: the readable one of the two stays in use.
  const aside = (await readdir(folder)).filter((file) => file.endsWith(".unreadable"));
  expect(aside).toHaveLength(1);
  expect(await readFile(join(folder, aside[0] ?? ""), "utf8")).toBe(content);
});

test("a renewal that can't be stored is used, and stored as soon as possible", async () => {
  expectWarnings();
  const folder = await folderForTest();
  const { secrets, lock, store } = openLockable(folder);
  const other = open(folder, { secrets });
  // The lifetimes grow from 1 ms to 2 ms to an hour, so each grant outlasts the one it replaces.
  const { id } = await store.save({ ...oauth, grant: grantOf("a", 1) });

  lock.isClosed = true;
  expect(await store.updateGrant(id, grantOf("b", 2), "refresh a")).toBe(true);
  // The key store still has "a", yet "refresh b" is accepted, because the held grant is compared
  // before the stored one.
  expect(await store.updateGrant(id, grantOf("c"), "refresh b")).toBe(true);
  expect(await store.readGrant(id)).toMatchObject({ token: "c" });
  expect(await store.list()).toMatchObject([{ isExpired: false, isSaved: false }]);
  // It has spent the old refresh token a second time.
  expect(await other.updateGrant(id, null, "refresh a")).toBe(true);
  // The two updates account for two refusals, so a fifth proves that the retries go on after
  // failing.
  await vi.waitFor(() => expect(lock.refusals).toBeGreaterThan(4));

  lock.isClosed = false;
  // Storing the held grant also clears the expiry that the other process had set, so that process
  // can read "c" next.
  await vi.waitFor(async () => expect(await store.list()).toMatchObject([{ isSaved: true }]));
  expect(await other.readGrant(id)).toMatchObject({ token: "c" });
});

test("a refused sign-in has expired, also while its key store can't delete it", async () => {
  expectWarnings();
  const folder = await folderForTest();
  const { secrets, lock, store } = openLockable(folder);
  const { id } = await store.save({ ...oauth, grant: grantOf("a") });
  lock.isClosed = true;
  expect(await store.updateGrant(id, null, "refresh a")).toBe(true);
  // The second instance is new and knows nothing of the refusal. It could still read the grant, so
  // only the expiry in the shared list tells it that the sign-in is over.
  for (const process of [store, open(folder, { secrets })]) {
    expect(await process.getGrant(id)).toBeNull();
    expect(await process.list()).toMatchObject([{ id, isExpired: true }]);
  }
  lock.isClosed = false;
  // The same token finds its old record, and saving clears the expiry.
  expect(await store.save({ ...oauth, grant: grantOf("a") })).toEqual({ id, reused: true });
  expect(await store.list()).toMatchObject([{ id, isExpired: false }]);
});

test("a renewal that could not be stored gives way to a new sign-in", async () => {
  expectWarnings();
  const folder = await folderForTest();
  const { secrets, lock, store } = openLockable(folder);
  const { id } = await store.save({ ...oauth, grant: grantOf("a") });
  await store.setTeam(id, team);
  lock.isClosed = true;
  // With two hours "b" outlasts "c", so a later expiry can't be what lets "c" win. The merge gives
  // the record another fingerprint, and a grant held under the old one no longer counts.
  await store.updateGrant(id, grantOf("b", 7_200_000), "refresh a");
  lock.isClosed = false;
  const other = open(folder, { secrets });
  const newer = await other.save({ ...oauth, grant: grantOf("c") });
  await other.setTeam(newer.id, team);
  await vi.waitFor(async () => expect(await store.list()).toMatchObject([{ id, isSaved: true }]));
  expect(await store.readGrant(id)).toMatchObject({ token: "c" });
  expect(await other.readGrant(id)).toMatchObject({ token: "c" });
});

test("processes that are killed while they write lose nothing", async () => {
  const folder = await folderForTest();
  const module = (name: string) => JSON.stringify(new URL(name, import.meta.url).href);
  // Each renewal names the count before it as the refresh token it replaces. A line is printed
  // only after its update has resolved, so whatever was printed must be found later.
  const code = `
    const { createCredentialStore } = await import(${module("credential-store.ts")});
    const { openSecretStore } = await import(${module("secret-store.ts")});
    const directory = ${JSON.stringify(folder)};
    const secrets = openSecretStore({ directory, secretKey: "key", env: {} });
    const store = createCredentialStore({ userDataPath: directory, secrets });
    const grantOf = (count) => ({ token: process.pid + "." + count, refreshToken: String(count) });
    const { id } = await store.save({ kind: "oauth", label: "", grant: grantOf(0) });
    for (let count = 1; ; count += 1) {
      await store.updateGrant(id, grantOf(count), String(count - 1));
      process.stdout.write(id + " " + process.pid + " " + count + "\\n");
    }
  `;
  const lastWords = await Promise.all(
    Array.from({ length: 4 }, async (_, index) => {
      const args = ["--import", "tsx", "--input-type=module", "--eval", code];
      const child = spawn(process.execPath, args, { stdio: ["ignore", "pipe", "inherit"] });
      onTestFinished(() => void child.kill("SIGKILL"));
      let output = "";
      child.stdout.on("data", (piece: Buffer) => {
        output += piece.toString();
        // The children stop after at least 10, 17, 24 and 31 lines, so that some are killed while
        // others still write.
        if (output.split("\n").length > 10 + 7 * index) child.kill("SIGKILL");
      });
      // Unlike "exit", "close" waits until the output has been read to its end.
      await once(child, "close");
      return output.trim().split("\n").at(-1)?.split(" ") ?? [];
    }),
  );
  const store = open(folder);
  for (const [id = "", pid, count] of lastWords) {
    // If the last line ends in 9 and the token in 10, the kill fell between storing and printing.
    const [owner, stored] = (await store.getGrant(id))?.token.split(".") ?? [];
    expect(owner).toBe(pid);
    // The last one may have been stored without a word.
    expect([0, 1]).toContain(Number(stored) - Number(count));
  }
  // The list's lock has a `waitMs` of 20,000 and a `staleMs` of 60,000. Staying under 5 seconds
  // shows that neither was sat out over a lock that a killed process left behind.
  const started = performance.now();
  await store.save({ ...oauth, grant: grantOf("after") });
  expect(performance.now() - started).toBeLessThan(5000);
  // One connection for each of the four children, whose tokens differ by process id, and the one
  // just saved.
  expect(await store.list()).toHaveLength(5);
});
