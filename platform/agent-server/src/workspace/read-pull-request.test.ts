import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { readPullRequest } from "./read-pull-request.ts";

/** A git host that knows the pull request ada/app#7, and answers 403 where null stands. */
async function openGitHost(pull: object, runs: object[] | null, statuses: string[]) {
  const answers: Record<string, unknown> = {
    "/repos/ada/app/pulls/7": {
      number: 7,
      title: "Add",
      html_url: "https://host.example/7",
      head: { sha: "abc" },
      ...pull,
    },
    "/repos/ada/app/commits/abc/check-runs?per_page=100": runs && { check_runs: runs },
    "/repos/ada/app/commits/abc/status": {
      state: statuses[0] ?? "pending",
      statuses: statuses.map((state) => ({ state })),
    },
  };
  const tokens = new Set<string | undefined>();
  const server = createServer((request, response) => {
    const answer = answers[request.url ?? ""];
    tokens.add(request.headers.authorization);
    response.statusCode = answer === undefined ? 404 : answer === null ? 403 : 200;
    response.end(JSON.stringify(answer ?? {}));
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, tokens };
}

const done = (conclusion: string) => ({ status: "completed", conclusion });
const wanted = { owner: "ada", repo: "app", number: "7" };

test.each([
  [{ state: "open", draft: true }, [], [], { state: "open", draft: true, checks: "none" }],
  [{ state: "open" }, [done("success"), done("skipped")], ["success"], { checks: "success" }],
  [{ state: "open" }, [done("success"), { status: "queued" }], [], { checks: "pending" }],
  [{ state: "open" }, [done("failure"), { status: "queued" }], [], { checks: "failure" }],
  [{ state: "closed" }, null, ["failure"], { state: "closed", checks: "failure" }],
  [{ state: "closed", merged_at: "2026-01-01T00:00:00Z" }, null, [], { state: "merged" }],
])("tells the status of a pull request: %j %j %j", async (pull, runs, statuses, expected) => {
  const { address, tokens } = await openGitHost(pull, runs, statuses);
  const status = await readPullRequest(wanted, { address, token: "t" });
  expect(status).toMatchObject({ repository: "ada/app", url: "https://host.example/7" });
  expect(status).toMatchObject(expected);
  expect([...tokens]).toEqual(["Bearer t"]);
});

test("knows no others, and lets no name lead elsewhere", async () => {
  const { address } = await openGitHost({ state: "open" }, [], []);
  for (const other of [{ number: "8" }, { owner: ".." }, { repo: "app/pulls/7?" }]) {
    const status = readPullRequest({ ...wanted, ...other }, { address, token: null });
    await expect(status).rejects.toMatchObject({ status: 404 });
  }
});
