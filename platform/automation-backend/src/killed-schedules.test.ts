/*
 * Kills a child process three times while it works through the schedule of one automation, then
 * checks which runs it has left behind. The test saves an automation that is due each minute,
 * children run PROGRAM on the same database one after another, and the test reads the scheduled
 * times back at the end. The database file is all that one child hands on to the next.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { expect, onTestFinished, test } from "vitest";
import { newAutomation } from "./store/new-test-automation.ts";
import { openStore } from "./store/open-store.ts";

const MINUTE_MS = 60_000;
/**
 * Relative imports in code given by --eval would resolve against the working directory, so the
 * modules go in as absolute URLs, quoted as string literals.
 */
const source = (file: string) => JSON.stringify(new URL(file, import.meta.url).href);

/** Lets a minute pass whenever a schedule waits, so that thousands go by in a second. */
const PROGRAM = `
import { openSchedules } from ${source("schedules.ts")};
import { openStore } from ${source("store/open-store.ts")};
let time = 0;
const clock = {
  now: () => new Date(time),
  after: (_wait, work) => {
    const timer = setImmediate(() => { time += ${MINUTE_MS}; work(); });
    return () => clearImmediate(timer);
  },
};
const store = openStore(process.argv[1], clock.now);
time = Date.parse(store.automations.nextDue());
const engine = { start: (id) => store.runs.end(id, "COMPLETED") };
for (const run of store.runs.active()) engine.start(run.id);
openSchedules({ store, engine, log: console, clock }).look();
console.log("ready");
`;

test("a schedule leaves no minute out and repeats none, whenever its process is killed", async () => {
  const folder = await mkdtemp(join(tmpdir(), "killed-schedules-"));
  onTestFinished(() => rm(folder, { recursive: true, maxRetries: 5 }));
  const path = join(folder, "automations.db");
  const begin = Date.parse("2026-01-01T00:00:00.000Z");
  const automation = newAutomation({ trigger: { type: "cron", schedule: "* * * * *" } });
  const store = openStore(path, () => new Date(begin));
  store.automations.save(automation);
  store.close();

  for (let kill = 0; kill < 3; kill += 1) {
    const options = ["--import", import.meta.resolve("tsx"), "--input-type=module"];
    const child = spawn(process.execPath, [...options, "--eval", PROGRAM, path], {
      stdio: ["ignore", "pipe", "inherit"],
    });
    await once(child.stdout, "data");
    // Between 200 and 300 ms, so that the kills fall on different points of the work.
    await sleep(200 + Math.random() * 100);
    child.kill("SIGKILL");
    await once(child, "exit");
  }

  const after = openStore(path);
  onTestFinished(() => after.close());
  // Reversed, because the comparison below goes from the oldest run to the newest.
  const minutes = after.runs
    .pageOf(automation.id, 1_000_000, 0)
    .map(({ details }) => details?.scheduledFor)
    .reverse();
  expect(minutes.length).toBeGreaterThan(10);
  // The first run has to be for 00:01, the second for 00:02 and so on. A minute left out or
  // repeated would shift the ones after it.
  expect(minutes).toEqual(
    minutes.map((_, index) => new Date(begin + (index + 1) * MINUTE_MS).toISOString()),
  );
  expect(after.runs.countsOf(automation.id)).not.toHaveProperty("SKIPPED");
}, 60_000);
