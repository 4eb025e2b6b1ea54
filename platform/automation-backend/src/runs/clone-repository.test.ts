/*
 * Clones from a small HTTP server on this machine that asks for a token, and checks what lands on
 * the disk and what the errors say. A repository is first located, which turns its name and the
 * saved secrets into an address and credentials, and then cloned. One temporary folder holds the
 * working copy, the bare repository that is served and the clones, so the tests need `beforeAll`,
 * and their folders go with `afterAll`.
 */
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { createReadStream } from "node:fs";
import { mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { cloneRepository } from "./clone-repository.ts";
import { locateRepository } from "./locate-repository.ts";

const TOKEN = "glpat-0123456789abcdef";
const directory = await mkdtemp(join(tmpdir(), "clone-"));
const signal = new AbortController().signal;

/** Hands out the files of a repository to who has the token. */
const server = createServer((request, response) => {
  // Basic authentication sends the name and the password joined by a colon, in Base64. The 401
  // below names this scheme, so that a git that came without a login knows which one to offer.
  const login = Buffer.from(`oauth2:${TOKEN}`).toString("base64");
  if (request.headers.authorization !== `Basic ${login}`) {
    response.writeHead(401, { "WWW-Authenticate": "Basic" }).end();
    return;
  }
  // Only the path names a file. Git begins with `info/refs?service=git-upload-pack`, and with its
  // query that would be found nowhere.
  const path = join(directory, new URL(request.url ?? "", "http://host").pathname);
  createReadStream(path)
    .on("error", () => response.writeHead(404).end())
    .pipe(response);
});
let host = "";

beforeAll(async () => {
  const git = (...args: string[]) =>
    execFileSync("git", ["-c", "user.name=A", "-c", "user.email=a@b.c", ...args], {
      cwd: join(directory, "work"),
    });
  execFileSync("git", ["init", "-q", "-b", "main", join(directory, "work")]);
  await writeFile(join(directory, "work", "README.md"), "main\n");
  git("add", ".");
  git("commit", "-qm", "First");
  // The branches differ in their README, so that reading "next" from a clone proves which of them
  // was checked out. The slash in the name is tested along with it.
  git("switch", "-qc", "next/step");
  await writeFile(join(directory, "work", "README.md"), "next\n");
  git("commit", "-qam", "Second");
  git("switch", "-q", "main");
  git("clone", "-q", "--bare", ".", join(directory, "team", "tools.git"));
  // Writes the lists of branches and packs as files. A server that only hands out files can't work
  // them out itself, and without them git would get a 404 at its first question.
  execFileSync("git", ["update-server-info"], { cwd: join(directory, "team", "tools.git") });
  // Port 0 lets the system choose a free one, so `host` is known only once the server listens.
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  host = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});

afterAll(async () => {
  server.close();
  await rm(directory, { recursive: true });
});

/**
 * Reads secrets from a plain record. A name that isn't saved gives null.
 */
const secrets = (saved: Record<string, string>) => async (name: string) => saved[name] ?? null;

test("clones with the token of its host, which nobody finds in the clone", async () => {
  const readSecret = secrets({ GITLAB_HOST: host, GL_TOKEN: TOKEN });
  const repository = await locateRepository(
    { url: "team/tools.git", provider: "gitlab" },
    readSecret,
  );
  const target = join(directory, repository.name);
  await cloneRepository(repository, { ref: "next/step", directory: target, signal });
  expect(await readFile(join(target, "README.md"), "utf8")).toBe("next\n");
  // This one line shows that the branch is checked out, that it follows its counterpart on origin,
  // and that no file differs from the commit.
  expect(execFileSync("git", ["status", "-sb"], { cwd: target }).toString()).toBe(
    "## next/step...origin/next/step\n",
  );
  // The address has to be in the config, so that later fetches find the server, but without the
  // token.
  const config = await readFile(join(target, ".git", "config"), "utf8");
  expect(config).toContain(`${host}/team/tools.git`);
  expect(config).not.toContain(TOKEN);
});

test("a name in the address, as Bitbucket gives it, doesn't stand in the token's way", async () => {
  const url = "https://somebody@bitbucket.org/team/tools.git";
  // The name "somebody" from the address is not used: the credentials hold the one that goes with
  // the token.
  const { credentials } = await locateRepository({ url }, secrets({ BITBUCKET_TOKEN: TOKEN }));
  expect(credentials).toEqual({ username: "x-token-auth", password: TOKEN });
});

test("says what is missing for a repository that doesn't open, and never the token", async () => {
  // No token at all, a wrong one within the address, and the right one for a repository that the
  // server doesn't have. Each has a message of its own, which must not repeat either token.
  const attempts: [Record<string, string>, string, RegExp][] = [
    [{}, `${host}/team/tools.git`, /as the secret GITLAB_TOKEN/],
    [{}, `${host.replace("//", "//oauth2:wrong-token-0123@")}/team/tools.git`, /cloned/],
    [{ GITLAB_TOKEN: TOKEN }, `${host}/team/other.git`, /not found/],
  ];
  for (const [saved, url, reason] of attempts) {
    const repository = await locateRepository({ url }, secrets({ GITLAB_HOST: host, ...saved }));
    const target = join(directory, "refused");
    // Started once and looked at twice: both expectations wait for the same promise, so each
    // attempt clones a single time.
    const failure = cloneRepository(repository, { directory: target, signal });
    await expect(failure).rejects.toThrow(reason);
    await expect(failure).rejects.not.toThrow(/wrong-token|glpat/);
  }
  // All attempts used this one folder, and none of them may leave it behind.
  expect(await readdir(directory)).not.toContain("refused");
});

// A string in the last column has to occur in the address, a pattern in the message of the
// refusal. Git would read `--upload-pack` as an option and run the command of an `ext::` address,
// so both have to be turned down before git is called.
test.each([
  ["owner/name", undefined, "https://github.com/owner/name"],
  ["https://github.com/owner/name.git", undefined, "https://github.com/owner/name.git"],
  ["git@github.com:owner/name.git", undefined, "git@github.com:owner/name.git"],
  ["group/sub/name", "gitlab", "https://gitlab.com/group/sub/name"],
  ["owner/name", "elsewhere", /no provider/],
  ["--upload-pack=touch x", undefined, /by its address/],
  ["ext::sh -c touch% x", undefined, /by its address/],
  ["/etc", undefined, /by its address/],
])("%s at %s is %s", async (url, provider, expected) => {
  // Brings success and failure down to one text, the address or the message, so that a single
  // expectation serves all cases.
  const located = await locateRepository({ url, provider }, secrets({})).then(
    ({ address }) => address,
    (error: Error) => error.message,
  );
  expect(located).toMatch(expected);
});
