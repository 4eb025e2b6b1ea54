/*
 * Runs main.py as a child process against a local HTTP server that plays both the Slack API and
 * the callback for the run's report. The server collects posts and reports in two arrays, which
 * the tests compare once the process has ended. Server, arrays and temporary directory are shared,
 * so the tests must run one after another. The directory holds config.json and is the script's
 * working directory.
 */
import { execFile, spawnSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";

const program = join(import.meta.dirname, "main.py");
/**
 * If python3 cannot be started the status is null rather than 0, and the tests are skipped instead
 * of failing.
 */
const python = spawnSync("python3", ["--version"]).status === 0;

const directory = mkdtempSync(join(tmpdir(), "digest-"));
const posted: URLSearchParams[] = [];
const reports: unknown[] = [];
/**
 * How many API calls are still answered with 429. It is not reset between tests, so only the first
 * call is refused, and the first test passes only if the script tries again.
 */
let refusals = 1;

const message = (ts: string, words: string, more = {}) => ({ ts, text: words, ...more });

function slack(method: string, form: URLSearchParams): object {
  switch (method) {
    // Channels come in two pages: the first request gets "general" and a cursor, the request with
    // a cursor gets "quiet". A script that ignored the cursor would still pass, as "quiet" has no
    // messages and no heading in the digest.
    case "users.conversations":
      return form.get("cursor")
        ? { channels: [{ id: "C2", name: "quiet" }] }
        : {
            channels: [{ id: "C1", name: "general" }],
            response_metadata: { next_cursor: "next" },
          };
    // Message 1 is an open question with a mention and a link, and 2 is a thread with replies.
    // Messages 3 and 4 end in question marks too, but a reaction and a subtype keep them out of
    // the expected digest.
    case "conversations.history":
      return {
        messages:
          form.get("channel") === "C1"
            ? [
                message("1", "<@U1> who knows <https://a.example|the plan>?"),
                message("2", "Release today", { reply_count: 4 }),
                message("3", "Is anybody here?", { reactions: [{}] }),
                message("4", "joined?", { subtype: "channel_join" }),
              ]
            : [],
      };
    case "chat.getPermalink":
      return { permalink: `https://slack.example/${form.get("message_ts")}` };
    // Any method without a case counts as a post, so a new kind of API call in the script needs
    // its own case or it ends up in `posted`.
    default:
      posted.push(form);
      return {};
  }
}

async function answer(request: IncomingMessage, response: ServerResponse) {
  const body = await text(request);
  // "/api/users.conversations" splits into an empty part, "api" and "users.conversations".
  // Callbacks are told apart before the refusal counter is touched, so they never use up a
  // refusal.
  const [, area, method = ""] = (request.url ?? "").split("/");
  if (area === "callback") {
    reports.push([request.headers.authorization, JSON.parse(body)]);
    response.end();
  } else if (refusals-- > 0) {
    response.writeHead(429, { "Retry-After": "0" }).end();
  } else {
    response.end(JSON.stringify({ ok: true, ...slack(method, new URLSearchParams(body)) }));
  }
}

const server = createServer((request, response) => void answer(request, response));

beforeAll(async () => {
  // Port 0 lets the system pick a free port. `run` reads that port from the server, which has an
  // address only once it is listening, hence the wait.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  writeFileSync(
    join(directory, "config.json"),
    JSON.stringify({ channel: "standup", hours: "24", dryRun: false }),
  );
});

afterAll(() => {
  server.close();
  rmSync(directory, { recursive: true });
});

beforeEach(() => {
  // Emptied in place, because the server's handlers keep pushing to these same arrays.
  posted.length = 0;
  reports.length = 0;
});

/**
 * Resolves to 0 or 1 and never rejects, so a failing run can be checked like any other. The child
 * must run asynchronously: a blocking call would stop the event loop, and the server in this same
 * process could not answer it.
 */
function run(token: string) {
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const env = {
    ...process.env,
    SLACK_API_URL: `${address}/api`,
    SLACK_BOT_TOKEN: token,
    AUTOMATION_CALLBACK_URL: `${address}/callback`,
    AUTOMATION_CALLBACK_API_KEY: "key",
    AUTOMATION_RUN_ID: "run-1",
  };
  return new Promise<number>((resolve) => {
    execFile("python3", [program], { cwd: directory, env }, (error) => resolve(error ? 1 : 0));
  });
}

test.runIf(python)("posts threads and open questions, and calls nobody again", async () => {
  expect(await run("token")).toBe(0);
  expect(posted.map((form) => [form.get("channel"), form.get("text")])).toEqual([
    [
      "standup",
      [
        "*#general*",
        "• <https://slack.example/2|Release today> (4 replies)",
        "• waits for an answer: <https://slack.example/1|who knows the plan?>",
      ].join("\n"),
    ],
  ]);
  expect(reports).toEqual([["Bearer key", { status: "COMPLETED", run_id: "run-1" }]]);
});

test.runIf(python)("says which secret is missing", async () => {
  // A failed run must still report to the callback, besides ending with an error and posting
  // nothing. Only the secret's name is required in the error text.
  expect(await run("")).toBe(1);
  expect(posted).toEqual([]);
  expect(reports).toEqual([
    [
      "Bearer key",
      { status: "FAILED", run_id: "run-1", error: expect.stringContaining("SLACK_BOT_TOKEN") },
    ],
  ]);
});
