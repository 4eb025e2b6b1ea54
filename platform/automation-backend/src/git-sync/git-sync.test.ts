/*
 * Runs whole backends against real git repositories in temporary folders, and checks what a sync
 * leaves on either side and which reason it gives when it can't go on. One helper plays the shared
 * repository together with a person who commits by hand, the other wraps the HTTP API of a
 * service. With an interval of 0 the backends sync only when a test asks, so the order of the sync
 * calls decides which side sees a change first.
 */
import { execFileSync } from "node:child_process";
import { mkdtemp, readdir, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import Libsql from "libsql";
import { expect, onTestFinished, test } from "vitest";
import { openTestService } from "../open-test-service.ts";

const DAILY = { type: "cron", schedule: "0 9 * * *", timezone: "UTC" };

async function makeFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), "git-sync-"));
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}

/** An empty repository, and what a person does with a clone of it. */
async function makeRepository() {
  const folder = await makeFolder();
  const address = join(folder, "team.git");
  const clone = join(folder, "clone");
  // The identity is given with each command, so commits work on a machine where git has none
  // configured. A command that fails throws, and ends the test.
  const git = (...args: string[]) =>
    execFileSync("git", ["-c", "user.name=A", "-c", "user.email=a@b.c", ...args], {
      cwd: folder,
      stdio: ["ignore", "pipe", "pipe"],
    }).toString();
  git("init", "-q", "--bare", "-b", "main", address);
  return {
    address,
    // Read from the bare repository itself, so it shows only what has been pushed.
    files: () => git("-C", address, "ls-tree", "-r", "--name-only", "main").trim().split("\n"),
    read: (id: string) => git("-C", address, "show", `main:automations/${id}.yaml`),
    /** Commits what somebody does with the folder of the files. */
    async commit(work: (folder: string) => Promise<unknown>, ...options: string[]) {
      // A fresh clone each time puts the commit on top of what the backends have pushed since the
      // last one.
      await rm(clone, { recursive: true, force: true });
      git("clone", "-q", address, clone);
      await work(join(clone, "automations"));
      git("-C", clone, "add", "--all");
      git("-C", clone, "commit", "-qm", "By hand", ...options);
      // Forced for the sake of "--amend", which replaces the tip instead of adding to it.
      git("-C", clone, "push", "-qf");
    },
    git: (...args: string[]) => git("-C", address, ...args).trim(),
  };
}

/** A backend that syncs when it is asked to. */
async function openBackend(address: string, settings = {}, env = {}) {
  const { ask, download } = await openTestService(env);
  const configure = (change: object) => ask("PUT", "/v1/git-sync/config", change);
  // The settings of a test come last, and may override the interval.
  await configure({ repo_url: address, interval_seconds: 0, ...settings });
  const status = async () => (await ask("GET", "/v1/git-sync/status")).json;
  return {
    ask,
    download,
    configure,
    status,
    // The request is answered with 202 before the work is done, so this waits for the flag to
    // fall. It relies on the flag being up by the time of that answer; otherwise the status
    // returned could be that of the sync before.
    async sync() {
      expect((await ask("POST", "/v1/git-sync/sync")).status).toBe(202);
      await expect
        .poll(async () => (await status()).sync_in_progress, { timeout: 15_000 })
        .toBe(false);
      return status();
    },
    // The prompt follows from the name, "Do Report" for "Report", which a later test replaces in
    // the file.
    async add(name: string): Promise<string> {
      const wanted = { name, prompt: `Do ${name}`, trigger: DAILY };
      return (await ask("POST", "/v1/preset/prompt", wanted)).json.id;
    },
    change: (id: string, change: object) => ask("PATCH", `/v1/${id}`, change),
    remove: (id: string) => ask("DELETE", `/v1/${id}`),
    find: async (id: string) => (await ask("GET", `/v1/${id}`)).json,
    names: async (): Promise<string[]> =>
      (await ask("GET", "/v1")).json.automations.map(({ name }: { name: string }) => name).sort(),
  };
}

test("two backends share their automations, and none loses what both have changed", async () => {
  const repository = await makeRepository();
  const one = await openBackend(repository.address);
  const other = await openBackend(repository.address);
  const [report, cleanup, news] = [
    await one.add("Report"),
    await one.add("Cleanup"),
    await other.add("News"),
  ];
  // Two automations wait here and none has been synced: with the interval 0 saving the address has
  // started nothing.
  expect(await one.status()).toMatchObject({ dirty_count: 2, last_synced_commit: null });
  expect(await one.sync()).toMatchObject({
    dirty_count: 0,
    last_error: null,
    last_synced_commit: repository.git("rev-parse", "main"),
  });
  // The other takes two files and pushes its own, which the first backend gets only with one more
  // sync.
  await other.sync();
  await one.sync();
  expect(await one.names()).toEqual(["Cleanup", "News", "Report"]);
  expect(await other.names()).toEqual(["Cleanup", "News", "Report"]);
  expect(repository.files()).toHaveLength(3);

  // All four changes happen before anybody syncs. Two touch one side only and have to travel; the
  // two to the tags of the report clash.
  await one.change(news, { prompt: "Read the news" });
  await other.remove(cleanup);
  await one.change(report, { tags: ["one"] });
  await other.change(report, { tags: ["other"] });
  await one.sync();
  // The first backend has pushed its tags by now, so the second is the one that finds both sides
  // changed and names the clash.
  expect((await other.sync()).last_error).toContain('"Report"');
  await one.sync();
  expect(await one.names()).toEqual(["News", "Report"]);
  // An automation made from a prompt holds it twice, while the file has it once. The copy in the
  // preset has to be restored from there.
  expect(await other.find(news)).toMatchObject({
    prompt: "Read the news",
    preset_metadata: { prompt: "Read the news" },
  });
  expect([(await one.find(report)).tags, (await other.find(report)).tags]).toEqual([
    ["one"],
    ["other"],
  ]);
  // Nothing has changed since, but a known clash is compared again at each sync, so it is told
  // until somebody decides it.
  expect((await other.sync()).last_error).toContain('"Report"');

  // Who deletes his gets the other's.
  await other.remove(report);
  // The automation is gone here and the file is still there, which decides the clash: compareSides
  // answers "take".
  expect((await other.sync()).last_error).toBeNull();
  expect((await other.find(report)).tags).toEqual(["one"]);
});

test("encrypted files open only with their key, and without it nothing changes on either side", async () => {
  const repository = await makeRepository();
  const one = await openBackend(repository.address, { encryption_key: "correct horse" });
  const other = await openBackend(repository.address);
  const report = await one.add("Report");
  await other.add("News");
  await one.sync();
  // The mark, then one line of base64url with salt, nonce, tag and data in it.
  expect(repository.read(report)).toMatch(/^vq-encrypted\.1\.[\w-]+\n$/);

  const tip = repository.git("rev-parse", "main");
  expect((await other.sync()).last_error).toContain("are encrypted");
  await other.configure({ encryption_key: "wrong" });
  expect((await other.sync()).last_error).toContain("another key");
  // Neither failed sync has pushed the plain "News" beside the encrypted file, nor moved the
  // branch.
  expect([await other.names(), repository.git("rev-parse", "main")]).toEqual([["News"], tip]);

  await other.configure({ encryption_key: "correct horse" });
  // Both backends have the same passphrase but salts of their own. It works because the key is
  // derived with the salt that the file names.
  expect(await other.sync()).toMatchObject({ last_error: null, encryption_enabled: true });
  expect(await other.names()).toEqual(["News", "Report"]);
  await one.sync();
  // Each encryption draws a new nonce, so writing an unchanged automation again would give another
  // file and another commit. The tip staying put shows that nothing is rewritten.
  const settled = repository.git("rev-parse", "main");
  await other.sync();
  expect([await one.names(), repository.git("rev-parse", "main")]).toEqual([
    ["News", "Report"],
    settled,
  ]);

  // Nothing in the automation changes, only the form of its file, for which compareSides answers
  // "write".
  await one.configure({ encryption_key: null });
  await one.sync();
  expect(repository.read(report)).toContain("name: Report");
});

test("a broken file, a link and a repository with another past delete nothing", async () => {
  const repository = await makeRepository();
  const backend = await openBackend(repository.address);
  const [report, news] = [await backend.add("Report"), await backend.add("News")];
  await backend.sync();

  const file = `${report}.yaml`;
  const good = repository.read(report);
  // This is how a merge that was left half done looks. It is no valid YAML.
  await repository.commit((folder) => writeFile(join(folder, file), "<<<<<<< HEAD\nname: ["));
  expect((await backend.sync()).last_error).toContain(`automations/${file} can't be read`);
  // A file that can't be read must not count as one that was deleted.
  expect(await backend.names()).toEqual(["News", "Report"]);
  const mended = good.replace("Do Report", "Write the report");
  await repository.commit((folder) => writeFile(join(folder, file), mended));
  expect((await backend.sync()).last_error).toBeNull();
  expect((await backend.find(report)).prompt).toBe("Write the report");

  const outside = await makeFolder();
  // In git the folder is now a link, and the files of both automations are gone from it.
  const linkOutside = async (folder: string) => {
    await rm(folder, { recursive: true });
    await symlink(outside, folder);
  };
  await repository.commit(linkOutside);
  expect((await backend.sync()).last_error).toContain(
    '"automations" in the repository is no folder',
  );
  // Nothing has been deleted here, and nothing was written through the link into the folder it
  // points to.
  expect([await backend.names(), await readdir(outside)]).toEqual([["News", "Report"], []]);

  // Amending replaces the last commit, so the history that was synced no longer leads to the tip.
  // Files that are absent from it then say nothing about deletions.
  await repository.commit(async (link) => {
    await rm(link);
    await writeFile(`${link}.md`, "We begin anew.");
  }, "--amend");
  expect((await backend.sync()).last_error).toBeNull();
  // Both files have been written back. git lists by bytes, and "." comes before "/", so
  // automations.md stands first.
  expect([await backend.names(), repository.files()]).toEqual([
    ["News", "Report"],
    ["automations.md", ...[report, news].sort().map((id) => `automations/${id}.yaml`)],
  ]);

  // The opposite case: on a history that goes on from the last sync, a missing file does delete
  // its automation.
  await repository.commit((folder) => rm(join(folder, `${news}.yaml`)));
  await backend.sync();
  expect(await backend.names()).toEqual(["Report"]);
});

test("a file costs little to read, and what YAML alone knows is no change of this side", async () => {
  const repository = await makeRepository();
  const backend = await openBackend(repository.address);
  const id = await backend.add("Report");
  await backend.sync();
  const file = `${id}.yaml`;
  const good = repository.read(id);
  // Adds to the good text each time, so no addition carries over into the next case.
  const write = (more: string) =>
    repository.commit((folder) => writeFile(join(folder, file), good + more));

  // 1.2 million characters, over the limit of one million before any parser sees them.
  await write(`list: [${"1,".repeat(600_000)}]\n`);
  expect((await backend.sync()).last_error).toContain("more than 1 MB");
  // The file has little more than 100,000 characters and passes the first limit. Written out, the
  // 50 references to the text make 5 million, over the two million that the worker is allowed to
  // return.
  await write(`text: &text ${"x".repeat(100_000)}\nlist: [${"*text,".repeat(50)}]\n`);
  expect((await backend.sync()).last_error).toContain("more than 1 MB");
  // Read by the service itself, this one would end it.
  await write(`text: ${"&a ".repeat(300_000)}\n`);
  // At 900,000 characters this one stays below the limit and reaches the worker, which gives no
  // result within its time or memory.
  expect((await backend.sync()).last_error).toContain("takes too long");
  // JSON has no infinity, so what is read can't be the same as what the file says. The zero shows
  // that this isn't taken for a change made here.
  await write("limit: .inf\n");
  expect(await backend.sync()).toMatchObject({ last_error: null, dirty_count: 0 });
});

test("a small repository with one large file under many names is left alone", async () => {
  const repository = await makeRepository();
  const backend = await openBackend(repository.address);
  const id = await backend.add("Report");
  await backend.sync();
  const good = repository.read(id);
  // git stores equal content once, and a run of one letter compresses to little, so the repository
  // stays small. Read out, 11 files of 20 MB make 220 MB.
  const text = `${good}tarball_base64: ${"A".repeat(20_000_000)}\n`;
  await repository.commit(async (folder) => {
    for (let index = 10; index < 21; index += 1) {
      // Only the last two characters differ, 10 to 20, so the names keep the shape of an id.
      await writeFile(join(folder, `${id.slice(0, -2)}${index}.yaml`), text);
    }
  });
  expect((await backend.sync()).last_error).toContain(
    `${repository.address} have more than 200 MB`,
  );
  expect(await backend.names()).toEqual(["Report"]);
}, 30_000);

test("a sync that can't be written down ends with its reason, and not with the service", async () => {
  const repository = await makeRepository();
  // The database has to be a file here, so that a second connection can lock it.
  const path = join(await makeFolder(), "automations.db");
  const backend = await openBackend(
    repository.address,
    {},
    { AUTOMATION_DB_URL: `sqlite:///${path}` },
  );
  const other = new Libsql(path);
  onTestFinished(() => void other.close());
  // Takes the write lock at once, without writing anything. The service can still read, but not
  // record its sync.
  other.exec("BEGIN IMMEDIATE");
  // That the status can be fetched at all shows that the service has outlived the failure.
  expect((await backend.sync()).last_error).toContain("Another program");
  other.exec("ROLLBACK");
  expect((await backend.sync()).last_error).toBeNull();
});

test("a script arrives whole, and stays off where git doesn't record what is on", async () => {
  const repository = await makeRepository();
  const settings = { keep_activation_local: true };
  const one = await openBackend(repository.address, settings);
  const other = await openBackend(repository.address, settings);
  // No real archive is needed, as the bundle is only carried along and compared byte by byte.
  const bundle = gzipSync("archive");
  const upload = await one.ask("POST", "/v1/uploads", bundle);
  const script = { name: "Script", trigger: DAILY, entrypoint: "python3 main.py", ...upload.json };
  const { id } = (await one.ask("POST", "/v1", script)).json;
  await one.sync();
  await other.sync();
  // The file says nothing about being on, and an automation that arrives without that starts
  // switched off.
  expect(await other.find(id)).toMatchObject({ enabled: false, entrypoint: "python3 main.py" });
  expect(await other.download(`/v1/${id}/tarball`)).toEqual(bundle);

  await other.change(id, { enabled: true });
  // Switching it on is no change for git with this setting, so nothing waits to be written.
  expect((await other.status()).dirty_count).toBe(0);
  // One change that has to travel and one that must not, in the same request: the tags arrive, and
  // the other backend stays on.
  await one.change(id, { enabled: false, tags: ["new"] });
  await one.sync();
  await other.sync();
  expect(await other.find(id)).toMatchObject({ enabled: true, tags: ["new"] });
});
