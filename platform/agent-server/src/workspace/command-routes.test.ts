import type { BashCommandState, BashEvent, BashResult, Page } from "@velquin/agent-server-client";
import { readdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { openTestWorkspace } from "./open-test-workspace.ts";

let workspace: Awaited<ReturnType<typeof openTestWorkspace>>;
const run = async (json: Record<string, unknown>) => {
  const answer = await workspace.call("POST", "/api/bash/execute_bash_command", { json });
  return answer.json as BashResult;
};
const readOutput = async (commandId: string) => {
  const events: BashEvent[] = [];
  let pages = 0;
  let pageId: string | null = "0";
  while (pageId !== null) {
    const query = `kind__eq=BashOutput&command_id__eq=${commandId}&page_id=${pageId}`;
    const answer = await workspace.call("GET", `/api/bash/events/search?${query}`);
    const page = answer.json as Page<BashEvent>;
    events.push(...page.items);
    pages += 1;
    pageId = page.next_page_id;
  }
  const text = (stream: "stdout" | "stderr") => events.map((event) => event[stream] ?? "").join("");
  return { pages, stdout: text("stdout"), stderr: text("stderr") };
};

const start = async (json: Record<string, unknown>) =>
  (await workspace.call("POST", "/api/bash/commands", { json })).json as BashCommandState;
const stateOf = async (commandId: string) =>
  (await workspace.call("GET", `/api/bash/commands/${commandId}`)).json as BashCommandState;

beforeEach(async () => {
  workspace = await openTestWorkspace({ SLACK_BOT_TOKEN: "xoxb-saved-by-the-user" });
});
afterEach(() => workspace.close());

test("runs a command in the folder that a caller names from the home folder on", async () => {
  await writeFile(join(workspace.project, "it's here.txt"), "");
  const command = "find . -type f | sort; echo oops >&2; exit 3";
  for (const cwd of ["project", "/project", workspace.project]) {
    const result = { exit_code: 3, stdout: "./it's here.txt\n", stderr: "oops\n" };
    expect(await run({ command, cwd })).toMatchObject(result);
  }
  expect(await run({ command, cwd: "nowhere" })).toEqual({
    detail: `The folder ${join(workspace.home, "nowhere")} does not exist.`,
  });
});

test("ends a command that takes too long, and keeps what it has printed", async () => {
  const command = "echo begun; sleep 30 & sleep 30; echo never";
  const result = await run({ command, timeout: 1 });
  expect(result).toMatchObject({ exit_code: -1, stdout: "begun\n" });
  expect((await readOutput(result.command_id)).stdout).toBe("begun\n");
});

test("hands out a long output in pages, and keeps a bounded part of a huge one", async () => {
  const lines = 200_000;
  await run({ command: `seq ${lines}; echo end >&2`, command_id: "long-run" });
  const long = await readOutput("long-run");
  expect(long.pages).toBeGreaterThan(1);
  expect(long.stdout.split("\n")).toHaveLength(lines + 1);
  expect(long.stderr).toBe("end\n");

  const huge = await run({ command: "yes | head -c 100000000", command_id: "huge-run" });
  expect(huge.exit_code).toBe(0);
  expect(huge.stdout.length).toBeLessThan(17_000_000);
  const kept = await readOutput("huge-run");
  expect(kept.pages).toBeLessThanOrEqual(20);
  expect(kept.stderr).toContain("was not kept");
});

test("a command that was started goes on by itself, once, and hides what it was given", async () => {
  const order = {
    command_id: "run-1",
    command: `echo "$SLACK_BOT_TOKEN for $RUN"; echo "$CALLBACK_API_KEY" >> ../keys; sleep 0.3; exit 3`,
    cwd: "project",
    environment: { CALLBACK_API_KEY: "only-for-this-run", RUN: "run-1" },
    with_secrets: true,
  };
  expect(await start(order)).toMatchObject({ status: "running", exit_code: null });
  expect(await start(order)).toMatchObject({ status: "running" });
  await expect.poll(() => stateOf("run-1")).toMatchObject({ status: "ended", exit_code: 3 });
  expect(await start(order)).toMatchObject({ status: "ended", exit_code: 3 });
  expect(await readFile(join(workspace.home, "keys"), "utf8")).toBe("only-for-this-run\n");
  expect((await readOutput("run-1")).stdout).toBe("[secret hidden] for run-1\n");
  expect(await stateOf("other")).toEqual({ detail: "There is no such command." });
});

test("a command can be stopped with all that it has started, and is lost with its server", async () => {
  const command = "trap '' TERM; echo begun; sleep 60 & sleep 60";
  await start({ command_id: "stopped", command, timeout: 60 });
  const stopped = await workspace.call("POST", "/api/bash/commands/stopped/stop");
  expect(stopped.json).toMatchObject({ status: "ended", exit_code: -1 });

  await start({ command_id: "lost", command, timeout: 60 });
  await expect.poll(async () => (await readOutput("lost")).stdout).toBe("begun\n");
  await workspace.closeRoutes();
  expect(await stateOf("lost")).toMatchObject({ status: "lost", exit_code: null });
});

test("takes no command id for a path", async () => {
  expect(await run({ command: "true", command_id: "../../escaped" })).toHaveProperty("detail");
  expect(await readdir(workspace.directory)).toEqual(["bash_events", "home"]);
});
