import { existsSync } from "node:fs";
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { openTestServer } from "../open-test-server.ts";

test("the hooks of a workspace run only when the start request brings them", async () => {
  const server = await openTestServer();
  const workspace = join(server.directory, "work");
  const hook = (name: string) => [{ hooks: [{ command: `touch ${name}` }] }];
  const hooks = { session_start: hook("started"), stop: hook("stopped") };
  await mkdir(join(workspace, ".velquin"), { recursive: true });
  await writeFile(join(workspace, ".velquin/hooks.json"), JSON.stringify(hooks));

  const run = async (request: Parameters<typeof server.start>[0]) => {
    const { id } = await server.start(request);
    const { reaches } = await server.watch(id);
    await server.say(id, "Hello");
    await reaches("finished");
    return ["started", "stopped"].map((name) => existsSync(join(workspace, name)));
  };
  expect(await run({})).toEqual([false, false]);
  expect(await run({ hook_config: hooks })).toEqual([true, true]);
});
