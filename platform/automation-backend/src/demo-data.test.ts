/*
 * Runs the seeding command against the database file of a live test service, then reads the result
 * through the API. The command runs twice, with a hundred automations of the test's own made in
 * between, to show that it replaces its own data and leaves the others alone.
 */
import { execFile } from "node:child_process";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { expect, onTestFinished, test } from "vitest";
import { openTestService } from "./open-test-service.ts";

const PROGRAM = join(import.meta.dirname, "../../../scripts/commands/seed-automation-ux-data.ts");

test("the demo data are shown as their command writes them into the database", async () => {
  const folder = await mkdtemp(join(tmpdir(), "demo-"));
  onTestFinished(() => rm(folder, { recursive: true, maxRetries: 5 }));
  const database = join(folder, "automations.db");
  const { ask, address } = await openTestService({ AUTOMATION_DB_URL: `sqlite:///${database}` });
  // The command gets both the address of the service and the path of its database file, the same
  // one that the service has open.
  const env = {
    ...process.env,
    AUTOMATION_BASE_URL: `${address}/`,
    AUTOMATION_DB: database,
    SESSION_API_KEY: "any",
  };
  const command = ["--import", import.meta.resolve("tsx"), PROGRAM];
  // Shares its name with one of the demo automations, so a command that deleted by name alone
  // would take these too.
  const own = {
    name: "Weekly Standup Digest",
    prompt: "What I have written myself.",
    trigger: { type: "cron", schedule: "0 9 * * 1" },
  };
  const seed = () => promisify(execFile)(process.execPath, command, { env });
  await seed();
  // The newest stand first: these move the demo data behind the first hundred.
  for (let count = 0; count < 100; count += 1) await ask("POST", "/v1/preset/prompt", own);
  const { stdout } = await seed();
  // The second run removes the 32 of the first and makes them anew: 32 + 100 of the test's own are
  // 132.
  expect(stdout.match(/^deleted /gm)).toHaveLength(32);
  expect(stdout).toContain("132 automations ready");

  const all = (await ask("GET", "/v1?limit=1000")).json.automations;
  // The prompt tells them apart, since the name can't.
  const automations = all.filter(({ prompt }: { prompt: string }) => prompt !== own.prompt);
  expect(automations).toHaveLength(32);
  const pages = await Promise.all(
    automations.map(async ({ id }: { id: string }) => (await ask("GET", `/v1/${id}/runs`)).json),
  );
  expect(pages.flatMap(({ runs }) => runs)).toHaveLength(102);
  const standup = automations.find(
    ({ name }: { name: string }) => name === "Weekly Standup Digest",
  );
  expect(standup.trigger.schedule_human).toBe("Mondays at 09:00");
  // The page holds one run, while the counts cover all four of the automation.
  expect((await ask("GET", `/v1/${standup.id}/runs?limit=1`)).json).toMatchObject({
    runs: [{ status: "RUNNING", conversation_id: expect.stringMatching(/^conv-ux-/) }],
    status_counts: { RUNNING: 1, COMPLETED: 3 },
  });
}, 60_000);
