/*
 * Tests the store on real database files, in a folder that is made before each test and removed
 * after it. Closing the store and opening the same path again plays a restart, the `sqlite3`
 * command plays another program, and a clock passed to openStore lets time go by. The command has
 * to be on the search path.
 */
import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { Draft } from "./keep-drafts.ts";
import { newAutomation } from "./new-test-automation.ts";
import { openStore } from "./open-store.ts";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "automations-"));
});
afterEach(() => rmSync(folder, { recursive: true }));
const openHere = () => openStore(join(folder, "automations.db"));

test("a run ends once, and both it and its automation outlive the process", () => {
  const store = openHere();
  const automation = newAutomation({ tags: ["daily"] });
  store.automations.save(automation);
  const { id } = store.runs.add({
    automationId: automation.id,
    details: { startedBy: "manual" },
    eventText: "[1]",
  });
  expect(store.runs.activeOf(automation.id)).toHaveLength(1);
  // Details are merged, not replaced: `startedBy` from above is still there beside `phase` when
  // the run is read again.
  expect(store.runs.change(id, { status: "RUNNING", details: { phase: "Cloning" } })).toBe(true);
  expect(store.runs.eventTextOf(id)).toBe("[1]");
  expect(store.runs.end(id, "FAILED", { error: "No such repository" })).toBe(true);
  // The first end has set the completion time, so this one changes nothing; that is why the cost
  // below is still null.
  expect(store.runs.end(id, "COMPLETED", { cost: 1 })).toBe(false);
  store.close();

  const again = openHere();
  expect(again.automations.find(automation.id)).toEqual(automation);
  expect(again.runs.active()).toEqual([]);
  // Ending a run also clears its event, hence `hasEvent` is false though the run began with one.
  expect(again.runs.find(id)).toMatchObject({
    status: "FAILED",
    error: "No such repository",
    hasEvent: false,
    cost: null,
    details: { startedBy: "manual", phase: "Cloning" },
  });
  again.close();
});

test("runs that another program has written are listed, and are nobody's to do", () => {
  const store = openHere();
  const automation = newAutomation({});
  store.automations.save(automation);
  // The store keeps ids without dashes. A row written past it needs that form too, or it would not
  // refer to the automation.
  const key = automation.id.replaceAll("-", "");
  const run = "0123456789abcdef0123456789abcdef";
  // The row leaves `record` null. That alone keeps it out of both active lists below, since its
  // status is RUNNING.
  execFileSync("sqlite3", [
    join(folder, "automations.db"),
    `INSERT INTO automation_runs (id, automation_id, status, created_at, cost)
      VALUES ('${run}', '${key}', 'RUNNING', '2026-01-01T00:00:00.000Z', 0.42)`,
  ]);
  expect(store.runs.pageOf(automation.id, 10, 0)).toEqual([
    expect.objectContaining({ id: "01234567-89ab-cdef-0123-456789abcdef", cost: 0.42 }),
  ]);
  expect(store.runs.countsOf(automation.id)).toEqual({ RUNNING: 1 });
  expect(store.runs.active()).toEqual([]);
  expect(store.runs.activeOf(automation.id)).toEqual([]);
  store.close();
});

test("a damaged file is refused with what to do about it", () => {
  // The text lacks the header of an SQLite file, so opening throws an error whose code leads to
  // the explanation with this word.
  writeFileSync(join(folder, "automations.db"), "not a database ".repeat(100));
  expect(openHere).toThrow("damaged");
});

test("a bundle goes when nothing has used it for a week", () => {
  // This clock stands at the start of 2026, while the store opened below goes by the real time.
  const old = openStore(join(folder, "automations.db"), () => new Date("2026-01-01T00:00:00Z"));
  const [used = "", drafted = "", unused = ""] = ["used", "drafted", "unused"].map((name) =>
    old.bundles.add(name, new Uint8Array([1])),
  );
  // One bundle is named by an automation and one by a draft, and either is enough to keep it.
  old.automations.save(newAutomation({ tarball_path: used }));
  old.drafts.save({ ...newDraft(), draft: { tarball_path: drafted } });
  old.close();
  const store = openHere();
  store.bundles.removeUnused();
  expect([used, drafted, unused].map((path) => store.bundles.has(path))).toEqual([
    true,
    true,
    false,
  ]);
  store.close();
});

const newDraft = (): Draft => ({
  id: "draft",
  endpoint: "/v1",
  name: null,
  draft: {},
  validation_errors: null,
  dispatchable: true,
  source_automation_id: null,
  materialized_automation_id: null,
  last_test_run_id: null,
  created_at: "2026-01-01T00:00:00.000Z",
  updated_at: "2026-01-01T00:00:00.000Z",
});
