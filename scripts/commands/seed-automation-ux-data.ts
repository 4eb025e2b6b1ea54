/*
 * Replaces the demo automations of a running backend and gives them an invented past. Each one is
 * created through the HTTP API; its trigger text, last trigger time and runs are then written
 * straight into the backend's SQLite file by the sqlite3 program. Address and database must
 * therefore belong to one backend, which the count of updated rows checks for each automation. A
 * failure part way leaves what has been seeded so far, and the next call with the same seeds
 * deletes it.
 */
import { execFile } from "node:child_process";
import { randomUUID } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { hasCode, messageOf, requestFailureOf } from "../stack/errors.ts";
import { DEFAULT_API_KEY_PATH } from "../stack/persisted-keys.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";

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
   * Null stands for an automation that has never been triggered, and is stored as NULL.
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
const PAGE = 100;

const read = (path: string) => readFileSync(path, "utf8");
const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR_MS).toISOString();
/**
 * The rows are looked up by ids without dashes, so an id from the API must pass through here
 * before it goes into a statement.
 */
const toHexUuid = (id: string) => id.replaceAll("-", "");
const shortId = () => randomUUID().slice(0, 8);

/**
 * Quotes inside a text are doubled: it's becomes 'it''s'. Numbers go in bare.
 */
function sqlQuote(value: Value): string {
  if (value === null) return "NULL";
  return typeof value === "number" ? String(value) : `'${value.replaceAll("'", "''")}'`;
}

function connect(address: string, key: string) {
  return async (path: string, method = "GET", body?: unknown) => {
    const answer = await fetch(`${address}${API}${path}`, {
      method,
      headers: { "X-Session-API-Key": key, "Content-Type": "application/json" },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    }).catch((error: unknown) => {
      throw new Error(`No answer from ${address}: ${requestFailureOf(error)}`, { cause: error });
    });
    const text = await answer.text();
    if (!answer.ok) throw new Error(`${method} ${API}${path} failed (${answer.status}): ${text}`);
    // An empty body gives null, since JSON.parse would throw on it.
    return text === "" ? null : JSON.parse(text);
  };
}

/** Runs statements all or none, and returns what they print. */
async function runSql(database: string, statements: string[]): Promise<string> {
  // The backend writes there, too.
  const text = `.timeout 10000\nBEGIN IMMEDIATE;\n${statements.join(";\n")};\nCOMMIT;\n`;
  // The statements go in by standard input, which the promise offers through its child. With -bail
  // the program stops at the first error, before COMMIT, and the open transaction is rolled back.
  const call = promisify(execFile)("sqlite3", ["-bail", database]);
  call.child.stdin?.end(text);
  return (await call).stdout.trim();
}

async function listAutomations(api: ReturnType<typeof connect>) {
  const found: { id: string; name: string; prompt: string }[] = [];
  for (;;) {
    // What has been found so far is the next offset. A page of fewer than 100 is the last; exactly
    // 100 automations cost a second request, which comes back empty.
    const { automations } = await api(`/v1?limit=${PAGE}&offset=${found.length}`);
    found.push(...automations);
    if (automations.length < PAGE) return found;
  }
}

/** The key of a stack that has been started with the same settings. */
function readStackKey(): string {
  const { LOCAL_BACKEND_API_KEY, VQ_SESSION_API_KEY_PATH } = process.env;
  // An empty variable counts as unset, here and for the path.
  if (LOCAL_BACKEND_API_KEY) return LOCAL_BACKEND_API_KEY;
  const path = VQ_SESSION_API_KEY_PATH || DEFAULT_API_KEY_PATH;
  if (existsSync(path)) return read(path).trim();
  throw new Error(`There is no session key at ${path}. Start the stack, or set SESSION_API_KEY.`);
}

async function main(): Promise<void> {
  const { AUTOMATION_BASE_URL, AUTOMATION_DB, SESSION_API_KEY } = process.env;
  // One slash at the end goes, as every path added later begins with its own.
  const address = (AUTOMATION_BASE_URL || "http://localhost:8100").replace(/\/$/, "");
  const database =
    AUTOMATION_DB || join(APPLICATION_DIRECTORY, ".tmp", "automation", "automations.db");
  const api = connect(address, SESSION_API_KEY || readStackKey());
  const seeds: Seed[] = JSON.parse(
    read(join(APPLICATION_DIRECTORY, "config", "automation-ux-data.json")),
  );
  // The database program would create an empty one.
  if (!existsSync(database)) {
    throw new Error(
      `There is no automation database at ${database}. Set AUTOMATION_DB to that of the backend at ${address}.`,
    );
  }
  // An empty transaction, before anything is deleted: it fails here if sqlite3 is missing or the
  // database cannot be locked for writing within ten seconds.
  await runSql(database, []);

  const health = await api("/health");
  if (health.status !== "ok") {
    throw new Error(`Automation backend is not healthy: ${JSON.stringify(health)}`);
  }
  // Whoever has written another prompt under such a name has an automation of his own there.
  const prompts = new Map(seeds.map(({ name, prompt }) => [name, prompt]));
  // The list is complete before the first deletion. Deleting between two pages would shift the
  // offsets and skip some. A name that is not among the seeds finds no prompt and is left alone.
  for (const { id, name, prompt } of await listAutomations(api)) {
    if (prompts.get(name) !== prompt) continue;
    await api(`/v1/${id}`, "DELETE");
    console.log(`deleted ${name}`);
  }

  for (const seed of seeds) {
    const { name, prompt, model, timeout, trigger, repos, enabled, scheduleHuman } = seed;
    const wanted = { name, prompt, trigger, model, timeout, repos };
    const made = await api("/v1/preset/prompt", "POST", wanted);
    if (made.enabled !== enabled) await api(`/v1/${made.id}`, "PATCH", { enabled });

    const id = toHexUuid(made.id);
    const last = seed.lastTriggeredHoursAgo;
    // The schedule in words is added to the stored trigger only; the request above was sent
    // without it.
    const shown = { ...trigger, ...(scheduleHuman && { schedule_human: scheduleHuman }) };
    // changes() counts the rows of the UPDATE before it, so the output is 1 when this database has
    // the new automation and 0 when it does not.
    const changed = await runSql(database, [
      `UPDATE automations SET trigger = ${sqlQuote(JSON.stringify(shown))},
        last_triggered_at = ${sqlQuote(last === null ? null : hoursAgo(last))},
        updated_at = ${sqlQuote(hoursAgo(0))} WHERE id = ${sqlQuote(id)}`,
      "SELECT changes()",
    ]);
    if (changed !== "1") {
      throw new Error(
        `${database} belongs to another backend than ${address}. Set AUTOMATION_DB and AUTOMATION_BASE_URL to those of one stack.`,
      );
    }
    const runs = runsOf(seed).map((run) => ({ ...run, automation_id: id }));
    await runSql(
      database,
      runs.map((run) => {
        // Columns and values come from the same object, so their order agrees. A seed without runs
        // leaves an empty transaction.
        const values = Object.values(run).map(sqlQuote);
        return `INSERT INTO automation_runs (${Object.keys(run).join(", ")}) VALUES (${values.join(", ")})`;
      }),
    );
    console.log(`seeded ${name} (${made.id}) — ${runs.length} runs, enabled=${enabled}`);
  }
  const { total } = await api(`/v1?limit=${PAGE}`);
  console.log(`\n${total} automations ready at ${address}/automations`);
}

/** The rows of an automation's runs, a live one first. */
function runsOf({ live, runs }: Seed): Record<string, Value>[] {
  // An empty text gives one empty entry, which the filter drops. An entry "FAILED 5" means five
  // hours ago with no cost; "FAILED 5 0.2" adds one.
  const history = runs.split(", ").filter(Boolean);
  // 0.05 hours are three minutes, 0.25 are fifteen.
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
  // A run lasts 90 to 270 seconds, a skipped one 8. Started 2 hours ago and lasting 90 seconds, it
  // ends 2 - 0.025 = 1.975 hours ago.
  const seconds = status === "SKIPPED" ? 8 : 90 + Math.random() * 180;
  // A failed run without a cost counts as one that never got a sandbox: it has no conversation,
  // sandbox or command id, and its error says so.
  const hasSandbox = status !== "PENDING" && !(status === "FAILED" && cost === null);
  const failure = hasSandbox
    ? "Process exited with code 1"
    : "Sandbox provisioning failed: no available runtime";
  // A live run has no end, and its timeout lies a week ahead, as negative hours give a time to
  // come.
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
  // ENOENT can come from a missing file as well, so the message must name the program, too.
  const isMissing = hasCode(error, "ENOENT") && messageOf(error).includes("sqlite3");
  console.error(isMissing ? "sqlite3 is required but not found" : messageOf(error));
  process.exitCode = 1;
}
