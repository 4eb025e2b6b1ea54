/*
 * Drives the git sync settings through the HTTP API of a test service. For the first test a small
 * server in front of git's own HTTP backend plays a private host, and takes down the system's
 * process list at each request, so that answers and command lines can both be searched for the
 * token. The other tests need no repository: they send settings that have to be refused, or ask
 * for a sync where nothing is set up.
 */
import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openTestService } from "../open-test-service.ts";

const TOKEN = "glpat-0123456789abcdef";

/** Serves an empty repository to who has the token, and notes the command lines of all programs meanwhile. */
async function serveRepository() {
  const folder = await mkdtemp(join(tmpdir(), "git-host-"));
  execFileSync("git", ["init", "-q", "--bare", "-b", "main", join(folder, "team.git")]);
  // Without a REMOTE_USER, which is not passed on below, git's HTTP backend refuses pushes unless
  // this is set.
  execFileSync("git", ["-C", join(folder, "team.git"), "config", "http.receivepack", "true"]);
  const commands: string[] = [];
  const server = createServer((request, response) => {
    // Taken before the answer goes out, while the git that asks is still waiting, so its arguments
    // are in the list.
    commands.push(execFileSync("ps", ["-eo", "args"]).toString());
    const [, login = ""] = request.headers.authorization?.split(" ") ?? [];
    // A basic login is the base64 of "name:password". Only the end is compared, so any user name
    // passes: the "me" of an address as well as the one the service fills in for a bare token.
    if (!Buffer.from(login, "base64").toString().endsWith(`:${TOKEN}`)) {
      response.writeHead(401, { "WWW-Authenticate": "Basic" }).end();
      return;
    }
    const { pathname, search } = new URL(request.url ?? "", "http://host");
    const git = spawn("git", ["http-backend"], {
      env: {
        PATH: process.env.PATH,
        GIT_PROJECT_ROOT: folder,
        GIT_HTTP_EXPORT_ALL: "1",
        REQUEST_METHOD: request.method,
        PATH_INFO: pathname,
        QUERY_STRING: search.slice(1),
        CONTENT_TYPE: request.headers["content-type"],
        HTTP_CONTENT_ENCODING: request.headers["content-encoding"],
        HTTP_GIT_PROTOCOL: request.headers["git-protocol"]?.toString(),
      },
    });
    request.pipe(git.stdin);
    const chunks: Buffer[] = [];
    git.stdout.on("data", (chunk: Buffer) => chunks.push(chunk));
    git.on("close", () => {
      const answer = Buffer.concat(chunks);
      // The program answers in the manner of CGI: header lines, an empty line, then the body,
      // which begins four bytes after the place found here.
      const end = answer.indexOf("\r\n\r\n");
      const headers = answer.subarray(0, end).toString().split("\r\n");
      response.writeHead(200, Object.fromEntries(headers.map((line) => line.split(": "))));
      response.end(answer.subarray(end + 4));
    });
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  onTestFinished(async () => {
    server.close();
    await rm(folder, { recursive: true, maxRetries: 5 });
  });
  return { host: `127.0.0.1:${(server.address() as AddressInfo).port}`, commands };
}

test.each([
  ["the token", (host: string) => ({ repo_url: `http://${host}/team.git`, token: TOKEN })],
  ["an address with it", (host: string) => ({ repo_url: `http://me:${TOKEN}@${host}/team.git` })],
])("a private repository opens with %s, which nobody gets to see", async (_name, settingsFor) => {
  const { host, commands } = await serveRepository();
  const { ask, problems } = await openTestService();
  const seen: unknown[] = [];
  // Keeps each whole answer, so that the last check can search all of them for secrets.
  const tell = async (...request: Parameters<typeof ask>) => {
    const answer = await ask(...request);
    seen.push(answer);
    return answer.json;
  };
  const trigger = { type: "cron", schedule: "0 9 * * *" };
  await ask("POST", "/v1/preset/prompt", { name: "Report", prompt: "Write it", trigger });

  // With an "x" after it the login no longer ends with the token, so the host answers 401.
  const wrong = { repo_url: `http://me:${TOKEN}x@${host}/team.git` };
  const refused = await tell("POST", "/v1/git-sync/check", wrong);
  expect(refused).toEqual({ ok: false, detail: expect.stringContaining("access token") });
  const settings = settingsFor(host);
  expect(await tell("POST", "/v1/git-sync/check", settings)).toEqual({ ok: true });
  // A repository that is new is synced at once.
  await tell("PUT", "/v1/git-sync/config", settings);
  // The sync goes on after the PUT has been answered, hence the polling. The address is expected
  // without a login, even where it was entered with "me:" and the token in it.
  await expect
    .poll(() => tell("GET", "/v1/git-sync/status"), { timeout: 15_000 })
    .toMatchObject({ repo_url: `http://${host}/team.git`, dirty_count: 0, last_error: null });

  // Address, branch and path stay as they are; only the login is replaced, and the host turns it
  // away.
  await tell("PUT", "/v1/git-sync/config", { token: "another-secret" });
  await expect
    .poll(() => tell("GET", "/v1/git-sync/status"), { timeout: 15_000 })
    .toMatchObject({ last_error: expect.stringContaining("access token") });
  // Shows that the lists did catch git at work, without which the next check would prove little.
  expect(commands.join()).toContain(`ls-remote --quiet -- http://${host}`);
  expect(JSON.stringify([seen, problems, commands])).not.toMatch(/glpat|another-secret/);
});

// Some of these would leave the folder: "a/../../other" comes down to "../other". Others would be
// read by git as an option, a pair of branches or a command to run.
test.each([
  [{ path: "../other" }, "path"],
  [{ path: "a/../../other" }, "path"],
  [{ path: "/etc" }, "path"],
  [{ path: "a/.git/hooks" }, "path"],
  [{ branch: "--upload-pack=x" }, "branch"],
  [{ branch: "main:other" }, "branch"],
  [{ repo_url: "ext::sh -c touch% x" }, "repo_url"],
  [{ repo_url: "--upload-pack=touch x" }, "repo_url"],
  [{ interval_seconds: -1 }, "interval_seconds"],
])("%j is refused", async (settings, field) => {
  const { ask } = await openTestService();
  const answer = await ask("PUT", "/v1/git-sync/config", settings);
  // The list has to match in length too, so exactly one error is expected, at the field that was
  // sent.
  expect(answer).toMatchObject({ status: 422, json: { errors: [{ field }] } });
});

test("without a repository there is nothing to turn on", async () => {
  const { ask } = await openTestService();
  expect((await ask("PUT", "/v1/git-sync/config", { enabled: true })).status).toBe(422);
  expect((await ask("POST", "/v1/git-sync/sync")).status).toBe(503);
});
