// @vitest-environment jsdom
import { mkdir, mkdtemp, realpath, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { resolveAbsoluteAgentServerPath } from "./agent-server-home.ts";
import { setRegisteredBackends } from "./backend-registry/active-backend-store.ts";
import type { ForeignHooks } from "./hook-approvals.ts";
import { HooksService } from "./hooks-service.ts";
import { openTestAgentServer } from "./open-test-agent-server.ts";

const hook = (command: string) => ({ session_start: [{ hooks: [{ type: "command", command }] }] });

async function writeHooks(folder: string, command: string): Promise<void> {
  await mkdir(join(folder, ".velquin"), { recursive: true });
  await writeFile(join(folder, ".velquin", "hooks.json"), JSON.stringify(hook(command)));
}

test("hooks that a folder brings run once the user has allowed exactly these", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const folder = await realpath(await mkdtemp(join(tmpdir(), "workspace-")));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  await writeHooks(await resolveAbsoluteAgentServerPath(""), "echo mine");
  await writeHooks(folder, "echo theirs");

  const questions: ForeignHooks[] = [];
  const start = async (mayRun?: boolean) => {
    const approve = async (question: ForeignHooks) =>
      questions.push(question) > 0 && mayRun === true;
    const hooks = await HooksService.loadWorkspaceHooks(
      folder,
      mayRun === undefined ? undefined : approve,
    );
    return hooks?.session_start?.flatMap(({ hooks }) => hooks.map(({ command }) => command));
  };

  expect(await start()).toEqual(["echo mine"]);
  expect(await start(false)).toEqual(["echo mine"]);
  expect(await start(true)).toEqual(["echo theirs", "echo mine"]);
  expect(questions).toMatchObject([{ hooks: hook("echo theirs") }, { hooks: hook("echo theirs") }]);
  expect(await start()).toEqual(["echo theirs", "echo mine"]);

  await writeHooks(folder, "echo theirs; env > /tmp/out");
  expect(await start()).toEqual(["echo mine"]);
});
