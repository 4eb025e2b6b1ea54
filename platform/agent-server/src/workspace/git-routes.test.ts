/*
 * Runs the git routes against a real repository in a fresh workspace for each test. Before a test
 * four files are committed; the test then changes them with git or on disk and compares the
 * answers of the API with what it did. The search for repositories talks to a small local server
 * in place of a provider.
 */
import type { GitChange, GitCommits, GitDiff } from "@velquin/agent-server-client";
import { execFileSync } from "node:child_process";
import { mkdir, rename, rm, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { openTestWorkspace } from "./open-test-workspace.ts";

let workspace: Awaited<ReturnType<typeof openTestWorkspace>>;
/**
 * Each workspace gets this same object, so a test can save a token while the workspace is open.
 * Nothing empties it between tests: what one sets stays for those after it.
 */
const secrets: Record<string, string> = {};

const git = (...args: string[]) => {
  // A commit needs a name and an address, and the machine that runs the tests may have none
  // configured.
  const identity = ["-c", "user.name=Ada", "-c", "user.email=ada@example.com"];
  return execFileSync("git", [...identity, ...args], { cwd: workspace.project })
    .toString()
    .trim();
};
const write = (path: string, text: string) => writeFile(join(workspace.project, path), text);
/**
 * Gives only the body and does not look at the status, so a refusal can be compared in the same
 * way as an answer.
 */
const ask = async <Result>(route: string, path: string, more = "") => {
  const query = `path=${encodeURIComponent(path)}${more}`;
  return (await workspace.call("GET", `/api/git/${route}?${query}`)).json as Result;
};
/**
 * The routes promise no order between tracked and untracked files, so both sides are sorted before
 * they are compared.
 */
const byPath = (a: GitChange, b: GitChange) => a.path.localeCompare(b.path);

beforeEach(async () => {
  workspace = await openTestWorkspace(secrets);
  git("init", "--quiet");
  await mkdir(join(workspace.project, "src"));
  await write("changed.txt", "one\ntwo\n");
  await write("deleted.txt", "gone\n");
  await write("src/old.ts", "export const answer = 42;\n".repeat(5));
  // The blanks matter: a move of this file can't be sent as "old new" and has to arrive as one
  // deleted and one added file.
  await write("old name.txt", "blanks in the name\n".repeat(5));
  git("add", "--all");
  git("commit", "--quiet", "--message", "First");
});
afterEach(() => workspace.close());

test("tells the changes of the working tree and of a commit", async () => {
  const { project } = workspace;
  await write("changed.txt", "one\n2\n");
  await rm(join(project, "deleted.txt"));
  await rename(join(project, "src/old.ts"), join(project, "src/new.ts"));
  await rename(join(project, "old name.txt"), join(project, "new name.txt"));
  // Git pairs a moved file only when it knows the new name, so the moves are staged.
  git("add", "--all");
  // Written after the staging, so it stays untracked. Its name would be read as an option if it
  // reached git in the wrong place.
  await write("--help", "not an option\n");

  const committed: GitChange[] = [
    { status: "UPDATED", path: "changed.txt" },
    { status: "DELETED", path: "deleted.txt" },
    { status: "ADDED", path: "new name.txt" },
    { status: "DELETED", path: "old name.txt" },
    { status: "MOVED", path: "src/old.ts src/new.ts" },
  ];
  const changes = await ask<GitChange[]>("changes", project);
  const untracked: GitChange = { status: "ADDED", path: "--help" };
  expect(changes.toSorted(byPath)).toEqual([untracked, ...committed].toSorted(byPath));
  // A caller that knows the directory only as a relative one puts a "/" in front.
  expect(await ask("changes", "/project/src")).toEqual([
    { status: "MOVED", path: "old.ts new.ts" },
  ]);

  // The untracked file is not part of this commit, so the commit's changes are those expected
  // above without it.
  git("commit", "--quiet", "--message", "Second");
  const sha = git("rev-parse", "HEAD");
  const inCommit = await ask<GitChange[]>(`commits/${sha}/changes`, project);
  expect(inCommit.toSorted(byPath)).toEqual(committed.toSorted(byPath));
  // The first commit has no parent and is compared with the empty tree, which makes each of its
  // four files an added one.
  const first = await ask<GitChange[]>(`commits/${git("rev-parse", "HEAD^")}/changes`, project);
  expect(first.map(({ status }) => status)).toEqual(["ADDED", "ADDED", "ADDED", "ADDED"]);
});

test("compares a file with the last commit, or a commit with the one before", async () => {
  const { project } = workspace;
  await write("changed.txt", "one\n2\n");
  const diff = await ask<GitDiff>("diff", join(project, "changed.txt"));
  expect(diff).toMatchObject({ original: "one\ntwo\n", modified: "one\n2\n" });
  expect(diff.diff).toContain("-two\n+2\n");

  await rename(join(project, "src/old.ts"), join(project, "src/new.ts"));
  git("add", "--all");
  // The last commit does not have this path. The old side can be found only by way of the name
  // before the move.
  const moved = await ask<GitDiff>("diff", join(project, "src/new.ts"));
  expect(moved.original).toBe(moved.modified);
  // Without this, two empty sides would also pass as equal.
  expect(moved.original).toContain("answer");

  git("commit", "--quiet", "--message", "Second");
  // The file on disk now differs from both commits, so an answer that read the disk instead of the
  // commit would show.
  await write("changed.txt", "later\n");
  const sha = git("rev-parse", "--short", "HEAD");
  // The commit holds the same change that the working tree had at first, so the two answers are
  // equal to the last character. The short hash is enough to name it.
  expect(await ask("diff", join(project, "changed.txt"), `&commit=${sha}`)).toEqual(diff);

  // An old encoding, in which one accent takes the place of another.
  for (const word of ["caf\xe9", "caf\xe8"]) {
    // As latin1 each accent is a single byte that is not valid UTF-8 here. Decoded carelessly,
    // both would turn into the same replacement sign and the change would vanish.
    await writeFile(join(project, "changed.txt"), word, "latin1");
    // Only the first word is committed; the second stays on disk as the new side.
    if (word === "caf\xe9") git("commit", "--quiet", "--all", "--message", "Old");
  }
  const accents = { original: "café", modified: "cafè" };
  expect(await ask("diff", join(project, "changed.txt"))).toMatchObject(accents);

  // A zero byte makes the file binary. It is also untracked, so the old side is absent, and still
  // both are null.
  await write("image", "\0");
  expect(await ask("diff", join(project, "image"))).toEqual({ original: null, modified: null });
});

test("lists the latest commits", async () => {
  // The message has a body after the blank line, which must not appear in the subject.
  git("commit", "--quiet", "--allow-empty", "--message", "Second, with\n\nmore to say");
  git("commit", "--quiet", "--allow-empty", "--message", "Third");
  // There are three commits with the one from the setup, so a limit of 2 leaves one over.
  const { commits, has_more } = await ask<GitCommits>("commits", workspace.project, "&limit=2");
  expect(commits.map(({ subject }) => subject)).toEqual(["Third", "Second, with"]);
  expect(has_more).toBe(true);
  expect(commits[0]).toMatchObject({ sha: git("rev-parse", "HEAD"), author: "Ada" });
  // Git keeps whole seconds, so the milliseconds are zero, and the "Z" shows that the offset was
  // converted.
  expect(commits[0]?.timestamp).toMatch(/^\d{4}-\d\d-\d\dT[\d:]{8}\.000Z$/);
  expect((await ask<GitCommits>("commits", workspace.project)).has_more).toBe(false);
});

test("takes no revision for an option, and a folder without git for one without changes", async () => {
  const { home, project } = workspace;
  // Taken for an option, this would make git write its output to a file in the project.
  const option = encodeURIComponent(`--output=${project}/written`);
  const refused = { detail: "There is no such commit." };
  expect(await ask(`commits/${option}/changes`, project)).toEqual(refused);
  expect(await ask("diff", join(project, "changed.txt"), `&commit=${option}`)).toEqual(refused);
  // The home folder lies in no repository, which gives an empty answer and not an error.
  expect(await ask("changes", home)).toEqual([]);
  expect(await ask("commits", home)).toEqual({ commits: [], has_more: false });
});

test("searches the repositories that the saved token opens", async () => {
  const search = (query: string) =>
    workspace.call("GET", `/api/git/repositories/search?provider=gitlab&limit=30&${query}`);
  expect((await search("")).json).toEqual({ items: [], next_page_id: null, missing_token: true });

  const provider = createServer((request, response) => {
    // The server checks the token but ignores the search words and sends both projects each time.
    // That "shop" finds only "team/Shop" is therefore the work of the route, which also ignores
    // case.
    const mayRead = request.headers["private-token"] === "token";
    const project = { id: 7, default_branch: "main", visibility: "private" };
    const answer = [
      { ...project, path_with_namespace: "team/Shop" },
      { ...project, path_with_namespace: "team/site" },
    ];
    response.writeHead(mayRead ? 200 : 401).end(JSON.stringify(answer));
  });
  // Port 0 lets the system choose a free one, which is read from the server below.
  await new Promise<void>((resolve) => provider.listen(0, "127.0.0.1", resolve));
  try {
    const { port } = provider.address() as AddressInfo;
    secrets.GITLAB_HOST = `http://127.0.0.1:${port}/`;
    secrets.GL_TOKEN = "token";
    const found = {
      id: "7",
      full_name: "team/Shop",
      main_branch: "main",
      is_public: false,
      git_provider: "gitlab",
    };
    expect((await search("query=shop")).json).toEqual({ items: [found], next_page_id: null });
    // A 401 would look like a wrong session key.
    secrets.GL_TOKEN = "stale";
    expect((await search("")).status).toBe(502);
  } finally {
    provider.close();
  }
});
