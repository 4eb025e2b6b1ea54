/*
 * Starts both servers in a temporary directory, dispatches automations and kills servers at seeded
 * random moments, then judges what the database and a file of signatures say. Each cycle
 * dispatches one run, waits, kills and starts again whatever is gone. After the last cycle it
 * waits for the runs known by then to end, and compares them with the ids that dispatching gave
 * back. The servers must be up before the automations are made, and killed before their directory
 * is removed.
 */
import { execFileSync } from "node:child_process";
import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { chooseRehearsal } from "../../../agent-server/src/choose-rehearsal.ts";
import { startProcess } from "../../../agent-server/src/control/start-process.ts";
import { seededRandom } from "../../../server-kit/src/control/seeded-random.ts";
import { openStore } from "../store/open-store.ts";
import type { Run } from "../store/run.ts";

const PROGRAM = fileURLToPath(new URL("../main.ts", import.meta.url));
/**
 * Each cycle waits a random part of this before it kills.
 */
const LONGEST_LIFE_MS = 3000;
/** For what is still to be done after the last kill. */
const REST_MS = 600_000;

/** Both work for a moment, so that kills come in the middle, and sign when they begin. */
const PROMPT = "run: basename $PWD >> ../begun; sleep 0.5\nrun: sleep 0.5";
/**
 * A run's folder lies directly in the workspaces, so this and the prompt's basename both add the
 * run's id to the same file, workspaces/begun, where check looks for doubles.
 */
const SCRIPT = "echo $AUTOMATION_RUN_ID >> ../begun; sleep 1";

type Server = Awaited<ReturnType<typeof startProcess>>;

/**
 * Kills the agent server, the automation backend, or both, again and again while automations run. Throws
 * when a run is lost, is done twice or never ends, and when a schedule fires twice for one minute.
 */
export async function runCrashCycles(cycles: number, seed: number) {
  const directory = await mkdtemp(join(tmpdir(), "run-crash-cycles-"));
  // The same seed gives the same choices and waits, though not the same timing inside the servers.
  const random = seededRandom(seed);
  const servers = openServers(directory);
  const asked: string[] = [];
  try {
    await servers.start();
    const { prompt, script } = await makeAutomations(directory, servers.post);
    for (let cycle = 0; cycle < cycles; cycle += 1) {
      const run = await servers.post(`/${random() < 0.5 ? prompt : script}/dispatch`);
      // Nobody knows whether the others have begun.
      if (run?.id) asked.push(run.id);
      await sleep(random() * LONGEST_LIFE_MS);
      // One number decides for both, so that at least one server dies in each cycle: 0.3 kills the
      // agent server, 0.8 the backend, and 0.5 both.
      const choice = random();
      await servers.kill({ agentServer: choice < 0.6, backend: choice > 0.4 });
      await servers.start();
    }
    const runs = await waitForEnd(directory);
    return { cycles, ...(await check(directory, runs, asked)) };
  } finally {
    // Also after a throw, so that no server outlives the test or still writes to the directory
    // while it is being removed.
    await servers.kill({ agentServer: true, backend: true });
    await rm(directory, { recursive: true, force: true, maxRetries: 5 });
  }
}

function openServers(directory: string) {
  let agentServer: Server | null = null;
  let backend: Server | null = null;
  // Zero until the agent server has first started; from then on the port it got, so that it comes
  // back at the same address.
  let port = 0;

  /** Null when there is no answer. */
  async function post(path: string, body?: BodyInit): Promise<Record<string, string> | null> {
    const address = `${backend?.access.host}/api/automation/v1${path}`;
    // Only a failed connection becomes null. An answer with an error status throws below and ends
    // the whole test.
    const answer = await fetch(address, { method: "POST", body }).catch(() => null);
    if (answer && !answer.ok) throw new Error(`${path}: ${await answer.text()}`);
    return answer && ((await answer.json()) as Record<string, string>);
  }

  return {
    post,
    /** Starts those that are not there. */
    async start(): Promise<void> {
      // A server that was not killed is kept as it is, so this can be called after any kill.
      agentServer ??= await startProcess(directory, { port });
      const { host, apiKey } = agentServer.access;
      // Whoever has found it there looks for it there again.
      if (port === 0) await chooseRehearsal(agentServer.access);
      // Has to come after the check for zero above, which tells the first start from the later
      // ones.
      port = Number(new URL(host).port);
      backend ??= await startProcess(directory, {
        program: PROGRAM,
        args: ["--log-level", "info"],
        environment: {
          AUTOMATION_DB_URL: `sqlite:///${databaseIn(directory)}`,
          AUTOMATION_AGENT_SERVER_URL: host,
          AUTOMATION_AGENT_SERVER_API_KEY: apiKey,
          AUTOMATION_WORKSPACE_BASE: join(directory, "workspaces"),
        },
      });
    },
    async kill(which: { agentServer: boolean; backend: boolean }): Promise<void> {
      await Promise.all([
        which.agentServer && agentServer?.kill(),
        which.backend && backend?.kill(),
      ]);
      // Forgotten only once the process has been killed; start then sees null and makes a new one.
      if (which.agentServer) agentServer = null;
      if (which.backend) backend = null;
    },
  };
}

const databaseIn = (directory: string) => join(directory, "automations.db");

/** Two that are dispatched, and two with a schedule. */
async function makeAutomations(
  directory: string,
  post: ReturnType<typeof openServers>["post"],
): Promise<{ prompt: string; script: string }> {
  await writeFile(join(directory, "main.sh"), SCRIPT);
  // The archive goes to standard output, and so into the buffer. Changing to the directory first
  // stores the file as plain main.sh, the name that the entrypoint uses.
  const bundle = execFileSync("tar", ["-czf", "-", "-C", directory, "main.sh"]);
  const upload = await post("/uploads", new Uint8Array(bundle));
  const make = async (path: string, trigger: object, fields: object) => {
    const made = await post(path, JSON.stringify({ name: "Try", trigger, ...fields }));
    return made?.id ?? "";
  };
  const onEvent = { type: "event", source: "test", on: "*" };
  const everyMinute = { type: "cron", schedule: "* * * * *" };
  const script = { tarball_path: upload?.tarball_path, entrypoint: "sh main.sh" };
  // The ids of the two with a schedule are not needed: check finds their runs by the minute in
  // their details.
  await make("/preset/prompt", everyMinute, { prompt: PROMPT });
  await make("", everyMinute, script);
  return {
    prompt: await make("/preset/prompt", onEvent, { prompt: PROMPT }),
    script: await make("", onEvent, script),
  };
}

/**
 * Reads straight from the database file, so it needs no answer from the backend. The store is
 * opened anew each time and closed even when reading fails.
 */
function readRuns(directory: string): Run[] {
  const store = openStore(databaseIn(directory));
  try {
    const { automations } = store.automations.page(100, 0);
    return automations.flatMap(({ id }) => store.runs.pageOf(id, 100_000, 0));
  } finally {
    store.close();
  }
}

/** A schedule goes on meanwhile: what has begun by now has to end. */
async function waitForEnd(directory: string): Promise<Run[]> {
  const begun = new Set(readRuns(directory).map(({ id }) => id));
  // The pause stands in the loop's last clause, so the first look comes at once and the others a
  // second apart.
  for (const end = Date.now() + REST_MS; ; await sleep(1000)) {
    const runs = readRuns(directory).filter(({ id }) => begun.has(id));
    const open = runs.filter(({ completedAt }) => completedAt === null);
    // Returns only the runs that were there at the start, all of them with a time of completion.
    if (open.length === 0) return runs;
    if (Date.now() > end) {
      throw new Error(`${open.length} runs never end, such as ${JSON.stringify(open[0])}`);
    }
  }
}

async function check(directory: string, runs: Run[], asked: string[]) {
  const ids = new Set(runs.map(({ id }) => id));
  // An id was given out by the backend before a kill, so it has to be in the database after it.
  const lost = asked.filter((id) => !ids.has(id));
  if (lost.length > 0) throw new Error(`${lost.length} runs are lost, such as ${lost[0]}`);

  // The key joins automation and minute, since two automations may well fire in the same minute.
  const minutes = runs.flatMap(({ automationId, details }) =>
    details?.scheduledFor ? [`${automationId} ${details.scheduledFor}`] : [],
  );
  failOnDouble(minutes, "A schedule has fired twice");
  const signed = (await readFile(join(directory, "workspaces", "begun"), "utf8")).trim();
  failOnDouble(signed.split("\n"), "A run was done twice");

  const count = (status: string) => runs.filter((run) => run.status === status).length;
  // A script's run gets its command id before the command starts, and may fail because the agent
  // server died under it. A failed run without such an id has no such excuse: an agent has to go
  // on after a restart.
  const unfinished = runs.filter(({ status, commandId }) => status === "FAILED" && !commandId);
  if (unfinished.length > 0) {
    throw new Error(`An agent has not come to its end: ${JSON.stringify(unfinished[0])}`);
  }
  return {
    runs: runs.length,
    scheduled: minutes.length,
    completed: count("COMPLETED"),
    /** Scripts that ended with the agent server. */
    failed: count("FAILED"),
    skipped: count("SKIPPED"),
  };
}

function failOnDouble(items: string[], problem: string): void {
  // indexOf gives the first place of an item, so a later copy differs: in a, b, a the last has
  // index 2 but is found at 0.
  const double = items.find((item, index) => items.indexOf(item) !== index);
  if (double) throw new Error(`${problem}: ${double}`);
}
