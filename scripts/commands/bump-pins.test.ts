import { execFileSync } from "node:child_process";
import { cp, mkdtemp, readFile, rm } from "node:fs/promises";
import { readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { SHARED_DEFAULTS } from "../stack/defaults.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";
import { applyPins, EXAMPLE_FILES, replaceVersion, setLockedPackage, setPin } from "./bump-pins.ts";

const PINNED_FILES = [
  "config/defaults.json",
  "package.json",
  "platform/agent-server-client/package.json",
  "platform/extensions/package.json",
  "platform/agent-server/package.json",
  "platform/automation-backend/package.json",
  ...EXAMPLE_FILES,
  "package-lock.json",
];
const { agentServer, automation } = SHARED_DEFAULTS.versions;
const extensions: string = JSON.parse(
  readFileSync(join(APPLICATION_DIRECTORY, "package.json"), "utf8"),
).dependencies["@velquin/extensions"];

const neverAsked = () => Promise.reject(new Error("asked the registry for a linked package"));

async function copyPinnedFiles() {
  const root = await mkdtemp(join(tmpdir(), "tavrel-pins-"));
  onTestFinished(() => rm(root, { recursive: true }));
  for (const path of PINNED_FILES) await cp(join(APPLICATION_DIRECTORY, path), join(root, path));
  const readAll = () => Promise.all(PINNED_FILES.map((path) => readFile(join(root, path), "utf8")));
  return { root, readAll };
}

test("new pins reach every file, once", async () => {
  const { root, readAll } = await copyPinnedFiles();
  const current = { sdk: agentServer, automation, extensions };
  expect(await applyPins(root, current, neverAsked)).toEqual([]);
  expect(await applyPins(root, { ...current, automation: "6.0.0" }, neverAsked)).toEqual([
    "config/defaults.json",
    "platform/automation-backend/package.json",
    "package-lock.json",
  ]);

  const pins = { sdk: "7.0.0", automation: "7.0.1", extensions: "7.0.2" };
  expect((await applyPins(root, pins, neverAsked)).toSorted()).toEqual(PINNED_FILES.toSorted());
  expect(await applyPins(root, pins, neverAsked)).toEqual([]);

  const [, manifest = "", client = "", , ...others] = await readAll();
  expect(JSON.parse(manifest).dependencies).toMatchObject({
    "@velquin/agent-server-client": "7.0.0",
    "@velquin/extensions": "7.0.2",
  });
  expect(JSON.parse(client).version).toBe("7.0.0");
  expect(JSON.parse(others.at(-1) ?? "").packages).toMatchObject({
    "": { dependencies: { "@velquin/extensions": "7.0.2" } },
    "node_modules/@velquin/extensions": { link: true, resolved: "platform/extensions" },
    "platform/extensions": { version: "7.0.2" },
  });
});

test("a refused pin leaves all files as they were", async () => {
  const { root, readAll } = await copyPinnedFiles();
  const before = await readAll();
  await rm(join(root, "package-lock.json"));
  const pins = { sdk: "7.0.0", automation: "7.0.1", extensions: "7.0.2" };
  await expect(applyPins(root, pins, neverAsked)).rejects.toThrow("package-lock.json");
  await cp(join(APPLICATION_DIRECTORY, "package-lock.json"), join(root, "package-lock.json"));
  expect(await readAll()).toEqual(before);
});

test.each([agentServer, automation])(
  "no other file names the release %s of a server",
  (release) => {
    const found = execFileSync("git", ["grep", "-lwF", release], {
      cwd: APPLICATION_DIRECTORY,
      encoding: "utf8",
    });
    // Written by a command of its own.
    const known = [...PINNED_FILES, "config/python-constraints.txt"];
    expect(
      found
        .trim()
        .split("\n")
        .filter((path) => !known.includes(path)),
    ).toEqual([]);
  },
);

test("a version is replaced only where it stands alone, a pin only where there is one", () => {
  expect(replaceVersion("1.2.3 v1.2.3 (1.2.3) 11.2.3 1.2.30 0.1.2.3", "1.2.3", "1.2.4")).toBe(
    "1.2.4 v1.2.4 (1.2.4) 11.2.3 1.2.30 0.1.2.3",
  );
  expect(setPin('{"a/b": "1.2.3", "a": {"a/b": 5}}', "a/b", "2.0.0")).toContain('"a/b": "2.0.0"');
  expect(() => setPin('{"a": "^1.2.3"}', "a", "2.0.0")).toThrow(
    'expected one "a": "X.Y.Z" pin, found 0',
  );
});

test("a published package keeps its place in the lock file unless its dependencies change", () => {
  const lock = (version: string, integrity: string) =>
    `${JSON.stringify(
      {
        packages: {
          "": { dependencies: { tool: version } },
          "node_modules/tool": { version, integrity, dependencies: { a: "1", b: "2" } },
        },
      },
      null,
      2,
    )}\n`;
  const release = {
    version: "2.0.0",
    dist: { tarball: "https://packages.example/tool.tgz", integrity: "new" },
    dependencies: { b: "2", a: "1" },
  };
  expect(setLockedPackage(lock("1.0.0", "old"), "tool", release)).toBe(lock("2.0.0", "new"));
  expect(() =>
    setLockedPackage(lock("1.0.0", "old"), "tool", { ...release, peerDependencies: { c: "3" } }),
  ).toThrow("tool@2.0.0 changes its peerDependencies");
  expect(() => setLockedPackage(lock("1.0.0", "old"), "other", release)).toThrow(
    "other is not a locked direct dependency",
  );
});
