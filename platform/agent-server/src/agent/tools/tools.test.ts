/*
 * Runs the file editors and the search tools against real files in a temporary session's
 * workspace. The tests share that workspace and run in order, so they depend on each other: the
 * first one changes src/a.ts for good, and the line numbers in the search test count on it. Tests
 * that create further files or links remove them at the end, because later ones compare whole
 * folder listings.
 */
import { mkdir, readdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openTestSession } from "../open-test-session.ts";
import { fileEditor, planningFileEditor } from "./file-editor.ts";
import { glob, grep } from "./search.ts";
import type { Tool } from "./tool.ts";

const workspace = await openTestSession();
const { session } = workspace;
afterAll(() => workspace.close());

beforeAll(async () => {
  // Each file stands for one rule of the searches: built/ is ignored by Git, node_modules is
  // skipped by both tools, and the zero byte makes data.bin binary.
  const files = {
    "src/a.ts": "one\ntwo\nthree\ntwo\n",
    "src/b.md": "two\n",
    "built/c.ts": "two\n",
    "node_modules/d.ts": "two\n",
    ".gitignore": "built/\n",
    "data.bin": "a\0b",
  };
  for (const [path, text] of Object.entries(files)) {
    const file = join(session.workingDirectory, path);
    await mkdir(join(file, ".."), { recursive: true });
    await writeFile(file, text);
  }
  // A way out of the workspace that the tools must refuse to follow.
  await symlink("/etc", join(session.workingDirectory, "link"));
});

/**
 * Takes a call through both stages, reading the arguments and running. Being async, it turns an
 * error thrown by `prepare` into a rejection as well.
 */
async function perform(tool: Tool, input: Record<string, unknown>): Promise<unknown> {
  return tool.prepare(input).run(session);
}

test("edits change exactly what they name", async () => {
  const path = "src/a.ts";
  // "$&" and "$1" have a meaning in replacement strings of JavaScript; here they must arrive in
  // the file as they are.
  await perform(fileEditor, { command: "insert", path, insert_line: 1, new_str: "$& new" });
  expect(
    await perform(fileEditor, {
      command: "str_replace",
      path,
      old_str: "three\n",
      new_str: "$1\n",
    }),
  ).toMatchObject({
    old_content: "one\n$& new\ntwo\nthree\ntwo\n",
    new_content: "one\n$& new\ntwo\n$1\ntwo\n",
  });
  // The null `old_str` stands for an argument left out, which `prepare` drops before the schema
  // sees it.
  expect(
    await perform(fileEditor, { command: "view", path, view_range: [2, 3], old_str: null }),
  ).toMatchObject({ content: [{ text: "2\t$& new\n3\ttwo" }], output: "$& new\ntwo" });
});

// Each row holds a label, the old content, the edit and the expected content. In the first, "a\nb"
// has to match "a\r\nb", and the new lines take over "\r\n"; in the second, the line inserted
// between "b" and "c" gets a plain "\n", as its neighbours in the mixed file have. The byte order
// mark must stay in front, even of a new first line.
test.each([
  ["\r\n", "a\r\nb\r\nc", { old_str: "a\nb", new_str: "a\nB\nB" }, "a\r\nB\r\nB\r\nc"],
  [
    "mixed line ends",
    "a\r\nb\nc\r\n",
    { old_str: "b\nc", new_str: "b\nnew\nc" },
    "a\r\nb\nnew\nc\r\n",
  ],
  ["a joined line", "a\r\nb\nc\r\n", { old_str: "a\nb", new_str: "ab" }, "ab\nc\r\n"],
  ["a line end that is meant", "a\r\nb\r\n", { old_str: "a\r\n", new_str: "a\n" }, "a\nb\r\n"],
  ["a new first line", "\uFEFFa\r\n", { insert_line: 0, new_str: "new" }, "\uFEFFnew\r\na\r\n"],
  ["a new last line", "a\r\nb", { insert_line: 2, new_str: "new" }, "a\r\nb\r\nnew"],
  ["another text", "\uFEFFa\r\nb\r\n", { file_text: "new\nb\n" }, "\uFEFFnew\r\nb\r\n"],
])("an edit keeps what it can't see: %s", async (_, old, edit, expected) => {
  const file = join(session.workingDirectory, "edited.txt");
  await writeFile(file, old);
  // The rows don't name their command; the key that only this command uses gives it away.
  const command = "old_str" in edit ? "str_replace" : "file_text" in edit ? "create" : "insert";
  await perform(fileEditor, { command, path: "edited.txt", ...edit });
  expect(await readFile(file, "utf8")).toBe(expected);
  await rm(file);
});

test("a file that isn't in UTF-8 is shown, but not changed", async () => {
  const file = join(session.workingDirectory, "latin.txt");
  // In Latin-1 "é" is the single byte E9, which followed by a line end is not valid UTF-8.
  const old = Buffer.from("caf\xe9\nend\n", "latin1");
  await writeFile(file, old);
  const edit = (input: object) => perform(fileEditor, { path: "latin.txt", ...input });
  // The range from 1 to -1 shows the file to its end, followed by a hint at the terminal.
  expect(await edit({ command: "view", view_range: [1, -1] })).toMatchObject({
    content: [{ text: expect.stringMatching(/^1\tcafé\n2\tend\n.*terminal/s) }],
  });
  for (const input of [
    { command: "str_replace", old_str: "end", new_str: "End" },
    { command: "create", file_text: "new" },
  ]) {
    await expect(edit(input)).rejects.toThrow(/in the terminal/);
  }
  // Compares bytes and not text, since decoding could hide a change.
  expect(await readFile(file)).toEqual(old);
  await rm(file);
});

// The unmatched bracket also shows that an exit code of Git other than 1 is reported with Git's
// own message, and not taken for an empty result.
test.each<[Tool, Record<string, unknown>, RegExp]>([
  [fileEditor, { command: "str_replace", path: "src/a.ts", old_str: "two" }, /occurs 2 times/],
  [fileEditor, { command: "str_replace", path: "src/b.md", old_str: "x" }, /does not occur/],
  [fileEditor, { command: "view", path: "nowhere" }, /nowhere does not exist/],
  [fileEditor, { command: "view", path: "data.bin" }, /no text file/],
  [planningFileEditor, { command: "create", path: "src/a.ts", file_text: "" }, /Only .*PLAN\.md/],
  [planningFileEditor, { command: "view", path: "link/hosts" }, /outside of the workspace/],
  [grep, { pattern: "root", path: "link" }, /outside of the workspace/],
  [grep, { pattern: "(" }, /[Uu]nmatched/],
])("%o refuses %o", async (tool, input, reason) => {
  await expect(perform(tool, input)).rejects.toThrow(reason);
});

test("an edit reaches no file outside that its path doesn't tell of", async () => {
  const folder = session.workingDirectory;
  const outside = `${folder}-outside`;
  await symlink(join(folder, "src"), join(folder, "inner"));
  await symlink(outside, join(folder, "outer"));
  const create = (path: string) =>
    fileEditor.prepare({ command: "create", path, file_text: "new" }).run(session);

  // `inner` is a link too, but it leads to src inside of the workspace, so writing through it is
  // allowed.
  await create("inner/deep/c.md");
  expect(await readFile(join(folder, "src/deep/c.md"), "utf8")).toBe("new");
  // The target doesn't exist yet, so `outer` is a dangling link; creating the file would write to
  // wherever it points.
  await expect(create("outer")).rejects.toThrow(/is a link/);
  await mkdir(outside);
  await expect(create("outer/c.md")).rejects.toThrow(/outside of the workspace/);
  // Here the path itself names the outside folder, so nothing is concealed and the edit goes
  // through.
  await create(`${outside}/d.md`);
  expect(await readdir(outside)).toEqual(["d.md"]);
  // Nor behind a link of the project for which the agent keeps its notes.
  await symlink(join(folder, "src"), join(outside, "notes"));
  const note = fileEditor.prepare({
    command: "create",
    path: `${outside}/notes/e.md`,
    file_text: "",
  });
  // With `notedProject` set to the outside folder, the link "notes" leads out of that folder and
  // back into src, which has to be refused just the same.
  await expect(note.run({ ...session, notedProject: outside })).rejects.toThrow(/outside/);
  // `rm` removes a link and not what it points to, so src survives the removal of `inner` and of
  // the link in `outside`.
  for (const path of [outside, join(folder, "src/deep"), join(folder, "inner")]) {
    await rm(path, { recursive: true });
  }
  await rm(join(folder, "outer"));
});

test.each([
  ["the plan", ".agents_tmp/PLAN.md", "src/b.md"],
  ["its folder", ".agents_tmp", "src"],
])("the plan is written unasked only where %s is no link", async (_, path, target) => {
  const folder = session.workingDirectory;
  const create = { command: "create", path: ".agents_tmp/PLAN.md", file_text: "- first\n" };
  await perform(planningFileEditor, create);
  await perform(planningFileEditor, {
    ...create,
    command: "insert",
    insert_line: 1,
    new_str: "- 2",
  });
  expect(await readFile(join(folder, ".agents_tmp/PLAN.md"), "utf8")).toBe("- first\n- 2\n");

  // Swaps the plan, or in the second round its whole folder, for a link to something that exists
  // in the project.
  await rm(join(folder, path), { recursive: true });
  await symlink(join(folder, target), join(folder, path));
  await expect(perform(planningFileEditor, create)).rejects.toThrow(/is a link/);
  // The refusal alone isn't enough: the link's target must be untouched, and no PLAN.md may have
  // appeared in src.
  expect(await readFile(join(folder, "src/b.md"), "utf8")).toBe("two\n");
  expect(await readdir(join(folder, "src"))).toEqual(["a.ts", "b.md"]);
  await rm(join(folder, ".agents_tmp"), { recursive: true });
});

test("searches find what belongs to the project", async () => {
  expect(await perform(grep, { pattern: "^tw[o]$", include: "*.ts" })).toMatchObject({
    matches: ["src/a.ts:3:two", "src/a.ts:5:two"],
    truncated: false,
  });
  expect(await perform(grep, { pattern: "two", path: "src/b.md" })).toMatchObject({
    matches: ["b.md:1:two"],
  });
  // Unlike grep, glob does list built/c.ts, but not node_modules/d.ts.
  expect(await perform(glob, { pattern: "**/*.{ts,md}" })).toMatchObject({
    files: ["built/c.ts", "src/a.ts", "src/b.md"],
  });
  // The pattern starts with the link's name and so could reach /etc; whatever is found there is
  // filtered out without an error.
  expect(await perform(glob, { pattern: "link/host*" })).toMatchObject({ files: [] });
  // The schema refuses "..", so `prepare` throws at once and no search starts.
  expect(() => glob.prepare({ pattern: "../*" })).toThrow(/inside/);
});

test("a search without end holds up nobody, and ends with its run", async () => {
  const name = "a".repeat(100);
  await writeFile(join(session.workingDirectory, name), "");
  // Twenty stars have countless ways to share out a hundred letters "a", and none of them ends in
  // "b", so a backtracking matcher would try them nearly without end.
  const search = glob.prepare({ pattern: `${"*a".repeat(20)}b` });
  // Its time passes only while the search leaves the thread to others.
  const signal = AbortSignal.timeout(300);
  await expect(search.run({ ...session, signal })).rejects.toThrow(/abort/);
  await rm(join(session.workingDirectory, name));
});
