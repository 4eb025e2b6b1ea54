/*
 * Checks that looking at a repository, or making a worktree of it, starts no program and contacts
 * no host that the repository's own settings name. A project is prepared with traps, each of which
 * leaves a trace when it is sprung. The routes and the worktree functions are used first and must
 * leave none; then plain git is run by hand to prove that the traps work. The last test covers a
 * filter whose name can't be passed on.
 */
import { execFile, execFileSync } from "node:child_process";
import {
  appendFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { promisify } from "node:util";
import type { GitChange, GitDiff } from "@velquin/agent-server-client";
import { expect, onTestFinished, test } from "vitest";
import { addWorktree, removeWorktree } from "../conversations/add-worktree.ts";
import { openTestWorkspace } from "./open-test-workspace.ts";

const IDENTITY = ["-c", "user.name=Ada", "-c", "user.email=ada@example.com"];

/** As a file of git has them. */
function asSettings(settings: Record<string, string>): string {
  const lines = Object.entries(settings).map(([key, value]) => {
    // The middle part is optional and may hold dots or other signs: "filter.b=b.process" gives
    // "filter", "b=b" and "process", while "core.bare" has no middle.
    const [, section, part, name] = /^(\w+)\.(?:(.+)\.)?(\w+)$/.exec(key) ?? [];
    // The quotes keep a ";" or "#" in a command from starting a comment in the settings.
    return `[${section}${part ? ` "${part}"` : ""}]\n${name} = ${JSON.stringify(value)}\n`;
  });
  return lines.join("");
}

/** A project with a program in every setting that git has for one. Each leaves a file when it runs. */
async function openHostileProject() {
  const { directory, project, call, close } = await openTestWorkspace();
  onTestFinished(close);
  const traces = join(directory, "traces");
  const hooks = join(directory, "hooks");
  mkdirSync(traces);
  mkdirSync(hooks);
  // The trace is an empty file with the trap's name. What follows decides how the program ends:
  // "cat" hands the content on as a working filter would, "true" succeeds silently and "exit 1"
  // fails.
  const trap = (name: string, then = "cat") => `touch '${join(traces, name)}'; ${then}`;
  const git = (folder: string, ...args: string[]) =>
    execFileSync("git", [...IDENTITY, ...args], { cwd: folder, stdio: "pipe" })
      .toString()
      .trim();
  const write = (path: string, text: string) => writeFileSync(join(project, path), text);

  // Each request is refused with a demand for a login, which makes git turn to its credential
  // helper.
  const login = createServer((_request, response) => {
    response.writeHead(401, { "WWW-Authenticate": 'Basic realm="git"' }).end();
  });
  await new Promise<void>((resolve) => login.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void login.close());
  const { port } = login.address() as AddressInfo;

  // The empty template keeps hooks and settings of the machine out of the repository.
  git(directory, "init", "--quiet", "--template=", "--initial-branch=main", project);
  // Each ending leads to a driver of its own, so that a trace tells which kind was run. The name
  // "b=b" is there because "git -c" splits its argument at the first "=" and so can't set anything
  // for it.
  write(".gitattributes", "*.a filter=a\n*.b filter=b=b\n*.c diff=c\n*.d diff=d\n*.e filter=e\n");
  const files = ["file.a", "file.b", "file.c", "file.d", "file.e"];
  for (const name of files) write(name, "one\n");
  mkdirSync(join(project, "module"));
  git(project, "init", "--quiet", "--template=", "module");
  write("module/file.a", "one\n");
  write("module/.gitattributes", "*.a filter=a\n");
  // The inner repository comes first: the outer one can only record it as a submodule once it has
  // a commit.
  for (const folder of ["module", "."]) {
    git(join(project, folder), "add", "--all");
    git(join(project, folder), "commit", "--quiet", "--message", "First");
  }

  // A folder of plain files in the eyes of the outer repository, a repository for who stands in it.
  const disguise = {
    "core.repositoryFormatVersion": "0",
    "core.bare": "false",
    "core.worktree": ".",
    "core.fsmonitor": trap("disguised"),
  };
  // A copy of .git under another name has all that git looks for in a repository, so git accepts
  // the folder as one when started inside it.
  cpSync(join(project, ".git"), join(project, "docs"), { recursive: true });
  write("docs/config", asSettings(disguise));
  write("docs/file.a", "one\n");
  git(project, "add", "--all", "--force", "docs");
  // This is the second commit, and the list of commits below counts on it.
  git(project, "commit", "--quiet", "--message", "Documents");

  for (const hook of ["post-checkout", "reference-transaction", "post-index-change"]) {
    // Git skips a hook that is not executable.
    writeFileSync(join(hooks, hook), `#!/bin/sh\n${trap("hook", "true")}`, { mode: 0o755 });
  }
  const upstream = join(directory, "upstream");
  // The copy is made while the project's settings are still harmless, since cloning would
  // otherwise spring traps.
  git(directory, "clone", "--quiet", "--bare", project, upstream);
  // Borrowed objects give git a reason to ask for the refs of the other repository, which is when
  // core.alternateRefsCommand runs.
  write(".git/objects/info/alternates", `${upstream}/objects\n`);
  const add = (path: string, settings: Record<string, string>) =>
    appendFileSync(join(project, path), asSettings(settings));
  // Settings with traps are added only after the last commit, because git add would run the
  // filters already during the preparation.
  add("module/.git/config", { "filter.a.clean": trap("submodule") });
  // In force only in the worktrees whose branch ends in "d".
  write(
    ".git/conditional",
    asSettings({ "filter.e.smudge": trap("conditional"), "filter.e.clean": trap("conditional") }),
  );
  // Each setting starts its program on another occasion: filters when content is read or checked
  // out, diff programs on a comparison, the remotes on a fetch. The ext address is itself a
  // command, which git runs only because the protocol is allowed here.
  add(".git/config", {
    "includeIf.onbranch:*d.path": "conditional",
    "filter.a.clean": trap("clean"),
    "filter.a.smudge": trap("smudge"),
    "filter.a.required": "true",
    "filter.b=b.process": trap("process", "exit 1"),
    "diff.external": trap("external-diff", "true"),
    "diff.c.command": trap("diff-command", "true"),
    "diff.d.textconv": trap("textconv"),
    "diff.submodule": "diff",
    "core.fsmonitor": trap("monitor", "exit 1"),
    "core.hooksPath": hooks,
    "core.alternateRefsCommand": trap("alternates"),
    "core.sshCommand": trap("ssh", "exit 1"),
    "core.askPass": "false",
    "credential.helper": `!${trap("credentials", "exit 1")}`,
    "protocol.ext.allow": "always",
    "remote.ssh.url": "ssh://127.0.0.1:1/x",
    "remote.login.url": `http://127.0.0.1:${port}/x`,
    "remote.program.url": `ext::sh -c touch% ${join(traces, "ext-address")}`,
    "remote.origin.url": upstream,
    "remote.origin.fetch": "+refs/heads/*:refs/remotes/origin/*",
  });
  // The new text is as long as the old one, so the size does not give the change away and git has
  // to read the content, which is what calls the filters.
  for (const name of [...files, "module/file.a", "docs/file.a"]) write(name, "two\n");

  const ask = async <Answer>(address: string) => (await call("GET", address)).json as Answer;
  return { directory, project, ask, add, trap, traces: () => readdirSync(traces).toSorted() };
}

test("looking at a foreign repository runs none of its programs, nor does a worktree of it", async () => {
  const { directory, project, ask, add, trap, traces } = await openHostileProject();
  const changes = await ask<GitChange[]>(`/api/git/changes?path=${project}`);
  // The file in docs is listed because the outer repository holds it as a plain file. The one in
  // the submodule is missing, since uncommitted changes there are ignored.
  const changed = ["docs/file.a", "file.a", "file.b", "file.c", "file.d", "file.e"];
  expect(changes.filter(({ status }) => status === "UPDATED").map(({ path }) => path)).toEqual(
    changed,
  );
  const diffs = await Promise.all(
    changed.map((path) => ask<GitDiff>(`/api/git/diff?path=${join(project, path)}`)),
  );
  // The texts arrive as they lie in the files, and the diff is git's own and not that of the
  // configured programs.
  for (const diff of diffs) {
    expect(diff).toMatchObject({ original: "one\n", modified: "two\n" });
    expect(diff.diff).toContain("-one\n+two\n");
  }
  // Seen from the project docs/file.a has changed, but asked about docs itself the answer is
  // empty: the settings in that folder are not put to use.
  expect(await ask(`/api/git/changes?path=${join(project, "docs")}`)).toEqual([]);
  expect(await ask(`/api/git/commits?path=${project}`)).toMatchObject({ commits: [{}, {}] });
  const signal = AbortSignal.timeout(60_000);
  const worktree = (name: string) =>
    addWorktree(project, { path: join(directory, name), branch: name, notes: directory, signal });
  await worktree("first");
  // Added between the two worktrees, so that one is made without this setting and one with it.
  add(".git/config", { "remote.origin.uploadpack": trap("upload-pack", "git-upload-pack") });
  // This name ends in "d", so the conditional settings are in force for its branch; "first" does
  // not meet the condition.
  const second = await worktree("second");
  // A worktree starts from what is committed, so it has the old text and not the change on disk.
  expect(readFileSync(join(second.workingDirectory, "file.e"), "utf8")).toBe("one\n");
  await removeWorktree(second.worktree);
  expect(existsSync(second.worktree.path)).toBe(false);
  // Checked before git is used by hand, which fills the same folder.
  expect(traces()).toEqual([]);

  // The traps are real: whoever uses git by hand runs into them.
  const run = promisify(execFile);
  // The order matters. Only status runs before the process filter is removed, so that trace must
  // come from it. The path "../third" gives a branch that ends in "d" and so brings in the
  // conditional settings. The commands are split at blanks, so no argument may contain one.
  const byHand = [
    "status",
    "config --unset filter.b=b.process",
    "diff",
    "diff --no-ext-diff",
    "-C docs status",
    "fetch --all",
    "worktree add ../third",
  ];
  // Otherwise git could stop and wait for somebody to type a login for the server that answers
  // 401.
  const env = { ...process.env, GIT_TERMINAL_PROMPT: "0" };
  for (const command of byHand) {
    // Many of these commands fail, as some traps end with an error. Only the traces count. They
    // run one after the other because a later one relies on the settings that an earlier one left.
    await run("git", command.split(" "), { cwd: project, env }).catch(() => {});
  }
  // A trap missing here would mean that its absence above proved nothing.
  expect(traces()).toEqual([
    "alternates",
    "clean",
    "conditional",
    "credentials",
    "diff-command",
    "disguised",
    "ext-address",
    "external-diff",
    "hook",
    "monitor",
    "process",
    "smudge",
    "ssh",
    "submodule",
    "textconv",
    "upload-pack",
  ]);
  // Some hundred processes, on a machine that may be busy.
}, 60_000);

test("no host hears of a look at a repository, nor the repository's own proxy of a worktree", async () => {
  const { directory, project, call, close } = await openTestWorkspace();
  onTestFinished(close);
  let connections = 0;
  const host = createServer((_request, response) => void response.writeHead(404).end());
  // Counts connections and not requests, so even one that is dropped before a request is noticed.
  host.on("connection", () => (connections += 1));
  await new Promise<void>((resolve) => host.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void host.close());
  const address = `http://127.0.0.1:${(host.address() as AddressInfo).port}`;

  const run = promisify(execFile);
  const git = (...args: string[]) => run("git", [...IDENTITY, ...args], { cwd: project });
  await run("git", ["init", "--quiet", "--template=", project]);
  writeFileSync(join(project, "file"), "one\n");
  await git("add", "--all");
  await git("commit", "--quiet", "--message", "First");
  const { stdout } = await git("rev-parse", "HEAD:file");
  const lost = stdout.trim();
  // A loose object lies in a folder named after the first two digits of its id, in a file named
  // after the rest. With it the committed text of the file is gone.
  rmSync(join(project, ".git/objects", lost.slice(0, 2), lost.slice(2)));
  // With the file changed, a comparison needs the old text, and that is the missing object.
  writeFileSync(join(project, "file"), "two\n");
  // These settings declare a partial clone: git takes a missing object for one that the remote has
  // promised and fetches it when it is needed.
  const settings = {
    "core.repositoryFormatVersion": "1",
    "extensions.partialClone": "origin",
    "remote.origin.promisor": "true",
    "remote.origin.url": `${address}/x`,
  };
  appendFileSync(join(project, ".git/config"), asSettings(settings));
  // Both routes need the lost object, and both must say so instead of fetching it.
  const look = async () => {
    for (const path of [`changes?path=${project}`, `diff?path=${join(project, "file")}`]) {
      const answer = await call("GET", `/api/git/${path}`);
      expect(answer.json).toMatchObject({ detail: expect.stringContaining("never been fetched") });
    }
  };
  await look();
  expect(connections).toBe(0);
  // The trap is real.
  await expect(git("diff")).rejects.toThrow("Command failed");
  // The same comparison by hand does go to the host, so the zero above was not for want of a
  // reason to connect.
  expect(connections).toBeGreaterThan(0);

  connections = 0;
  // The remote now has a name that is not the local server's. A connection that is counted from
  // here on has come by way of the proxy setting.
  await git("config", "remote.origin.url", "http://git.example/x");
  await git("config", "http.proxy", address);
  await look();
  const signal = AbortSignal.timeout(60_000);
  const place = { path: join(directory, "worktree"), notes: directory };
  const worktree = { ...place, branch: "worktree", signal };
  // Making a worktree may use the network, yet here it is refused, and the proxy that the
  // repository names hears nothing.
  await expect(addWorktree(project, worktree)).rejects.toMatchObject({ status: 400 });
  expect(connections).toBe(0);
  await expect(git("fetch")).rejects.toThrow("Command failed");
  expect(connections).toBeGreaterThan(0);
}, 60_000);

test("leaves a repository alone whose filter has a name that can't be told to git", async () => {
  const { project, call, close } = await openTestWorkspace();
  onTestFinished(close);
  execFileSync("git", ["init", "--quiet", project]);
  // Written as latin1 the name is the single byte 0xff, which occurs in no valid UTF-8 text. A
  // string argument can't carry it unchanged, so the filter can't be addressed by name.
  const filter = '[filter "\xff"]\nclean = false\n';
  appendFileSync(join(project, ".git/config"), filter, "latin1");
  // The whole request is refused, although the repository has no files that would use the filter.
  expect(await call("GET", `/api/git/changes?path=${project}`)).toMatchObject({ status: 400 });
});
