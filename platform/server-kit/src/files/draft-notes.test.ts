/*
 * Leaves one draft half written, opens the notes on the same directory again, and checks that the
 * draft is gone and a finished file stays.
 */
import { mkdir, mkdtemp, readdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openDraftNotes } from "./draft-notes.ts";
import { writeBeside } from "./write-beside.ts";

test("the next start clears away what was being written for the user, and nothing else", async () => {
  const folder = await mkdtemp(join(tmpdir(), "drafts-"));
  const project = join(folder, "project");
  await mkdir(project);
  const open = () => {
    const notes = openDraftNotes(join(folder, "notes"));
    onTestFinished(notes.close);
    return notes;
  };
  onTestFinished(() => rm(folder, { recursive: true }));

  const killed = open();
  await writeFile(join(project, "notes.txt"), "");
  // Its name isn't that of a draft, so the note alone mustn't get it deleted.
  killed.note(join(project, "notes.txt"));
  await new Promise<void>((isWritten) => {
    void writeBeside(join(project, "upload.txt"), killed.note, async (draft) => {
      await writeFile(draft, "half");
      isWritten();
      await new Promise(() => {});
    });
  });
  expect(await readdir(project)).toHaveLength(2);
  // The first lease names this very process, which counts as ended, so its notes can be taken.
  open();
  expect(await readdir(project)).toEqual(["notes.txt"]);
});
