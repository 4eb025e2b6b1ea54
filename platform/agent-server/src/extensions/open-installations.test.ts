import { existsSync, readdirSync, readFileSync } from "node:fs";
import { mkdir, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { z } from "zod";
import { openDraftNotes } from "../../../server-kit/src/files/draft-notes.ts";
import { openSecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { openInstallations } from "./open-installations.ts";

const { signal } = new AbortController();

async function openStore() {
  const root = await mkdtemp(join(tmpdir(), "installations-"));
  const drafts = openDraftNotes(join(root, "notes"));
  onTestFinished(async () => {
    drafts.close();
    await rm(root, { recursive: true, maxRetries: 5 });
  });
  const source = join(root, "source");
  await mkdir(source);
  await writeFile(join(source, "name"), "greeter");
  const directory = join(root, "installed");
  const open = () =>
    openInstallations(
      {
        directory,
        details: z.object({ enabled: z.boolean() }),
        describe: async (folder) => ({
          name: await readFile(join(folder, "name"), "utf8"),
          enabled: true,
        }),
      },
      {
        extensionsPath: null,
        secrets: openSecretBox("key"),
        secret: () => null,
        noteDraft: drafts.note,
        warn: () => {},
      },
    );
  return { source, directory, open };
}

test("replaces a thing whole, and removes what a server has left that died over it", async () => {
  const { source, directory, open } = await openStore();
  const things = open();
  const first = await things.install({ source }, signal, (fresh) => fresh);
  await writeFile(join(source, "new"), "");
  const refused = things.install({ source }, signal, () => {
    throw new Error("It is there.");
  });
  await expect(refused).rejects.toThrow("It is there.");
  expect(things.list()).toEqual([first]);

  const second = await things.install({ source }, signal, (fresh, old) => ({
    ...fresh,
    enabled: !old?.enabled,
  }));
  expect(things.list()).toMatchObject([{ name: "greeter", enabled: false, source: second.source }]);
  expect(readdirSync(things.pathOf(second)).toSorted()).toEqual(["name", "new"]);
  expect(existsSync(things.pathOf(first))).toBe(false);
  expect(readFileSync(join(directory, "installed.json"), "utf8")).not.toContain(source);

  await mkdir(join(directory, "left/behind"), { recursive: true });
  await expect.poll(() => readdirSync((open(), directory)).length).toBe(2);
  expect(things.change(first, { enabled: true })).toBeUndefined();
  await things.remove("greeter");
  expect(readdirSync(directory)).toEqual(["installed.json"]);
});
