import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { chmod, mkdir, mkdtemp, rm, symlink, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { buffer } from "node:stream/consumers";
import { pathToFileURL } from "node:url";
import { afterEach, beforeEach, expect, onTestFinished, test } from "vitest";
import { fetchSource } from "./fetch-source.ts";
import type { Source } from "./locate-source.ts";

let directory: string;
const repository = () => join(directory, "repository");
const address = () => pathToFileURL(repository()).href;
const { signal } = new AbortController();

async function fetched(wanted: Partial<Source> = {}): Promise<Record<string, string>> {
  const target = await mkdtemp(join(directory, "fetched-"));
  await fetchSource({ source: address(), ...wanted }, target, { signal, extensionsPath: null });
  const files = readdirSync(target, { recursive: true }) as string[];
  return Object.fromEntries(
    files
      .filter((path) => statSync(join(target, path)).isFile())
      .toSorted()
      .map((path) => [path, readFileSync(join(target, path), "utf8").slice(0, 20)]),
  );
}
const git = (...args: string[]) => {
  const settings = ["user.name=Ada", "user.email=ada@example.com", "filter.lfs.required=false"];
  const options = settings.flatMap((setting) => ["-c", setting]);
  return execFileSync("git", [...options, ...args], { cwd: repository() })
    .toString()
    .trim();
};
const write = async (path: string, text: string) => {
  const file = join(repository(), path);
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, text);
};
const refusal = (reason: string) => ({ status: 422, message: expect.stringContaining(reason) });

beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), "source-test-"));
  await writeFile(join(directory, "key.md"), "the user's key");
  await write("plugin/run.sh", "echo");
  await chmod(join(repository(), "plugin/run.sh"), 0o755);
  await write("plugin/empty", "");
  await write("plugin/large", "x".repeat(2_500_001));
  await symlink(join(directory, "key.md"), join(repository(), "plugin/key.md"));
  await symlink(directory, join(repository(), "outside"));
  // Would run if anything were checked out.
  await write(".gitattributes", "* filter=lfs\n");
  git("init", "--quiet", "--initial-branch=main");
  git("add", "--all");
  git("commit", "--quiet", "--message", "First");
  git("tag", "--annotate", "v1", "--message", "v1");
  await write("README.md", "Second");
  git("add", "--all");
  git("commit", "--quiet", "--message", "Second");
  await write("README.md", "Draft");
});
afterEach(() => rm(directory, { recursive: true }));

test("gives the plain files of a revision, and none that a link leads to", async () => {
  const plugin = { empty: "", large: "x".repeat(20), "run.sh": "echo" };
  expect(await fetched({ repo_path: "plugin" })).toEqual(plugin);
  expect(await fetched({ repo_path: "./plugin/", ref: "v1" })).toEqual(plugin);
  expect(await fetched()).toMatchObject({ "README.md": "Second" });
  expect(await fetched({ ref: "v1" })).not.toHaveProperty("README.md");
  for (const repo_path of ["..", "/etc", "plugin/../../repository"]) {
    await expect(fetched({ repo_path })).rejects.toMatchObject(refusal("is no folder in it"));
  }
  for (const repo_path of ["outside", "gone"]) {
    await expect(fetched({ repo_path })).rejects.toMatchObject(refusal("has no folder"));
  }
});

test("takes a folder of this machine as it is now, and in a revision when asked", async () => {
  const source = repository();
  expect(await fetched({ source })).toEqual({
    ".gitattributes": "* filter=lfs\n",
    "README.md": "Draft",
    "plugin/empty": "",
    "plugin/large": "x".repeat(20),
    "plugin/run.sh": "echo",
  });
  const inner = { source: join(source, "plugin"), ref: "v1" };
  expect(Object.keys(await fetched(inner))).toEqual(["empty", "large", "run.sh"]);
  git("clone", "--quiet", "--bare", ".", "../bare");
  expect(await fetched({ source: join(directory, "bare") })).toMatchObject({
    "README.md": "Second",
  });
});

test("takes no option for a branch, and says what git has refused", async () => {
  const trace = join(directory, "trace");
  for (const ref of [`--upload-pack=touch ${trace}`, "main:refs/heads/x", "+main", "^main"]) {
    await expect(fetched({ ref })).rejects.toMatchObject(refusal("names no branch"));
  }
  expect(existsSync(trace)).toBe(false);
  await expect(fetched({ ref: "gone" })).rejects.toMatchObject(refusal("remote ref gone"));
});

/** Shares the repository by HTTP with whoever has the password. */
async function serveRepository(password: string): Promise<string> {
  const server = createServer((request, response) => {
    const wanted = `Basic ${Buffer.from(password).toString("base64")}`;
    if (request.headers.authorization !== wanted) {
      response.writeHead(401, { "WWW-Authenticate": "Basic" }).end();
      return;
    }
    // On the command line every user of the machine would see it.
    commands.push(execFileSync("ps", ["-eo", "args"]).toString());
    const [path, query = ""] = (request.url ?? "").split("?");
    const backend = spawn("git", ["http-backend"], {
      env: {
        PATH: process.env.PATH,
        GIT_PROJECT_ROOT: directory,
        GIT_HTTP_EXPORT_ALL: "1",
        REQUEST_METHOD: request.method,
        PATH_INFO: path,
        QUERY_STRING: query,
        CONTENT_TYPE: request.headers["content-type"],
        HTTP_CONTENT_ENCODING: request.headers["content-encoding"],
      },
    });
    request.pipe(backend.stdin);
    void buffer(backend.stdout).then((answer) => {
      const end = answer.indexOf("\r\n\r\n");
      const headers = answer.subarray(0, end).toString().split("\r\n");
      for (const header of headers) response.setHeader(...(header.split(": ") as [string, string]));
      response.end(answer.subarray(end + 4));
    });
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  onTestFinished(() => void server.close());
  return `127.0.0.1:${(server.address() as AddressInfo).port}/repository/.git`;
}
let commands: string[] = [];

test("opens a private repository without showing the password to anybody", async () => {
  commands = [];
  const place = await serveRepository("ada:hush/hush");
  const source = `http://ada:hush%2Fhush@${place}`;
  expect(await fetched({ source, repo_path: "plugin" })).toHaveProperty("empty");
  expect(commands.length).toBeGreaterThan(1);
  expect(commands.join()).not.toMatch(/hush(\/|%2F)hush/);

  const wrong = fetched({ source: `http://ada:wrong-word@${place}` });
  await expect(wrong).rejects.toMatchObject(refusal("Authentication failed"));
  await expect(wrong).rejects.not.toThrow("wrong-word");

  const token = await serveRepository("x-access-token:the-token");
  const target = await mkdtemp(join(directory, "fetched-"));
  const options = { signal, extensionsPath: null, token: "the-token" };
  await fetchSource({ source: `http://${token}` }, target, options);
  expect(readdirSync(target)).toContain("plugin");
});
