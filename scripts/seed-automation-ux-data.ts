/*
 * Works through two channels: the HTTP API deletes, creates and enables automations, while the
 * sqlite3 command writes past times and runs straight into the database file. Both must belong to
 * the same backend, since the ids that the API returns are looked up in that file. Steps run one
 * after another, and the first failure ends the program with exit code 1, keeping what was done so
 * far.
 */
import { execFileSync } from "node:child_process";
import { randomUUID } from "node:crypto";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { DEFAULT_API_KEY_PATH } from "./stack/persisted-keys.ts";
import { APPLICATION_DIRECTORY } from "./stack/state-directory.ts";

/**
 * Fills a running local automation backend with demo automations, for work on their pages. What an
 * earlier call has made goes first.
 */

type Seed = {
  name: string;
  prompt: string;
  model: string;
  timeout?: number;
  trigger: Record<string, string>;
  /** The schedule in words. */
  scheduleHuman?: string;
  enabled: boolean;
  repos?: { url: string; ref: string; provider: string }[];
  /**
   * Null stands for an automation that was never triggered and is stored as NULL.
   */
  lastTriggeredHoursAgo: number | null;
  /** A run that never ends. */
  live?: "pending" | "running";
  /** Status, hours ago and cost of each, parted by commas. */
  runs: string;
};
type Value = string | number | null;

const API = "/api/automation";
const HOUR_MS = 3_600_000;
const { AUTOMATION_BASE_URL = "", SESSION_API_KEY = "", AUTOMATION_DB = "" } = process.env;

const read = (path: string) => readFileSync(path, "utf8");
const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR_MS).toISOString();
/**
 * The SQL statements use ids as 32 digits without dashes, whereas randomUUID returns 36
 * characters.
 */
const toHexUuid = (id: string) => id.replaceAll("-", "");
const shortId = () => randomUUID().slice(0, 8);

/**
 * Statements are built as text, so every value has to pass through here: "it's" becomes 'it''s',
 * numbers stay bare.
 */
function sqlQuote(value: Value): string {
  if (value === null) return "NULL";
  return typeof value === "number" ? String(value) : `'${value.replaceAll("'", "''")}'`;
}

async function main(): Promise<void> {
  // Every path below starts with a slash, so a final one is taken off here.
  const address = (AUTOMATION_BASE_URL || "http://localhost:8100").replace(/\/$/, "");
  const key = SESSION_API_KEY || read(DEFAULT_API_KEY_PATH).trim();
  const database =
    AUTOMATION_DB || join(APPLICATION_DIRECTORY, ".tmp", "automation", "automations.db");
  const seeds: Seed[] = JSON.parse(
    read(join(APPLICATION_DIRECTORY, "config", "automation-ux-data.json")),
  );

  async function api(path: string, method = "GET", body?: unknown) {
    const answer = await fetch(address + path, {
      method,
      headers: { "X-Session-API-Key": key, "Content-Type": "application/json" },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
    // Read as text first, so that an error can quote it and an empty answer becomes null;
    // JSON.parse would throw on that.
    const text = await answer.text();
    if (!answer.ok) throw new Error(`${method} ${path} failed (${answer.status}): ${text}`);
    return text === "" ? null : JSON.parse(text);
  }
  // No shell is involved, so quotes and dollar signs in a statement need no further escaping. A
  // failing command throws and ends the run.
  const sqlite = (statement: string) => execFileSync("sqlite3", [database, statement]);

  const health = await api(`${API}/health`);
  if (health.status !== "ok") {
    throw new Error(`Automation backend is not healthy: ${JSON.stringify(health)}`);
  }
  // Names alone decide what is deleted: an automation made by hand under a seed's name goes as
  // well.
  const names = new Set([...seeds.map(({ name }) => name), "_probe"]);
  for (const { id, name } of (await api(`${API}/v1?limit=100`)).automations) {
    if (!names.has(name)) continue;
    await api(`${API}/v1/${id}`, "DELETE");
    console.log(`deleted ${name}`);
  }

  for (const seed of seeds) {
    const { name, prompt, model, timeout, trigger, repos, enabled, scheduleHuman } = seed;
    // An undefined timeout or repos disappears in JSON.stringify, so the request does not mention
    // it.
    const wanted = { name, prompt, trigger, model, timeout, repos };
    const made = await api(`${API}/v1/preset/prompt`, "POST", wanted);
    if (made.enabled !== enabled) await api(`${API}/v1/${made.id}`, "PATCH", { enabled });
    const last = seed.lastTriggeredHoursAgo;
    // The UPDATE replaces the whole trigger, so its original fields have to be repeated beside the
    // schedule in words.
    const shown = { ...trigger, ...(scheduleHuman && { schedule_human: scheduleHuman }) };
    sqlite(
      `UPDATE automations SET trigger = ${sqlQuote(JSON.stringify(shown))},
        last_triggered_at = ${sqlQuote(last === null ? null : hoursAgo(last))},
        updated_at = ${sqlQuote(hoursAgo(0))} WHERE id = ${sqlQuote(toHexUuid(made.id))}`,
    );
    const runs = runsOf(seed);
    for (const run of runs) {
      const row = { ...run, automation_id: toHexUuid(made.id) };
      // Object.keys and Object.values follow the same order, which keeps each value under its
      // column.
      const values = Object.values(row).map(sqlQuote);
      sqlite(
        `INSERT INTO automation_runs (${Object.keys(row).join(", ")}) VALUES (${values.join(", ")})`,
      );
    }
    console.log(`seeded ${name} (${made.id}) — ${runs.length} runs, enabled=${enabled}`);
  }
  const { total } = await api(`${API}/v1?limit=100`);
  console.log(`\n${total} automations ready at ${address}/automations`);
}

/** The rows of an automation's runs, a live one first. */
function runsOf({ live, runs }: Seed): Record<string, Value>[] {
  // "SKIPPED 5, FAILED 30 0.12" gives two rows, the first without a cost. The separator is a comma
  // with a space; filter drops the empty entry that an empty text would leave.
  const history = runs.split(", ").filter(Boolean);
  return [
    ...(live === "pending" ? [toRow("PENDING", 0.05, null, true)] : []),
    ...(live === "running" ? [toRow("RUNNING", 0.25, null, true)] : []),
    ...history.map((entry) => {
      const [status = "", hours, cost] = entry.split(" ");
      return toRow(status, Number(hours), cost === undefined ? null : Number(cost), false);
    }),
  ];
}

function toRow(status: string, hours: number, cost: number | null, isLive: boolean) {
  const id = toHexUuid(randomUUID());
  const startedAt = hoursAgo(hours);
  // Finished runs last 8 seconds if skipped, otherwise 90 to 270. One that started 2 hours ago and
  // took 180 seconds ended 1.95 hours ago. Starts less than 0.075 hours ago could end in the
  // future.
  const seconds = status === "SKIPPED" ? 8 : 90 + Math.random() * 180;
  // A failed run without a cost counts as one that never got a sandbox: this picks its error text
  // and leaves its sandbox, conversation and command ids null.
  const hasSandbox = status !== "PENDING" && !(status === "FAILED" && cost === null);
  const failure = hasSandbox
    ? "Process exited with code 1"
    : "Sandbox provisioning failed: no available runtime";
  // A live run has no completion time, and its timeout lies a week ahead because negative hours
  // count forwards.
  return {
    id,
    status,
    error_detail: status === "FAILED" ? failure : null,
    created_at: startedAt,
    started_at: startedAt,
    completed_at: isLive ? null : hoursAgo(hours - seconds / 3600),
    conversation_id: hasSandbox ? `conv-ux-${shortId()}` : null,
    timeout_at: isLive ? hoursAgo(-7 * 24) : null,
    sandbox_id: hasSandbox ? `sbx-ux-${id.slice(0, 8)}` : null,
    event_payload: null,
    bash_command_id: hasSandbox ? `cmd-ux-${shortId()}` : null,
    telemetry_distinct_id: null,
    cost,
  };
}

try {
  await main();
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
