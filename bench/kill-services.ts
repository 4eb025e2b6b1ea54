/**
 * Kills services of the local stack, or its launcher, at random moments, while it starts and while it
 * runs, and checks that the stack restarts them, goes on without them or ends as a whole, and leaves
 * nothing behind:
 * node --import tsx bench/kill-services.ts [kills] [seed]
 */
import { createHash } from "node:crypto";
import { once } from "node:events";
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { isProcessRunning } from "../scripts/dev-process-utils.ts";
import { stripAnsi } from "../scripts/logger.ts";
import { prepareLaunches, type LaunchForTest } from "../scripts/stack/launches-for-test.ts";
import { tryPort } from "../scripts/stack/ports.ts";

/** The processes to kill: what each is part of, and how its command line is known. */
const TARGETS = [
  { name: "agent server's wrapper", service: "agent-server", command: /uvx .* agent-server / },
  { name: "agent server", service: "agent-server", command: /agent-server\/src\/main\.ts/ },
  { name: "automation backend's wrapper", service: "automation", command: /uvx .* uvicorn / },
  { name: "automation backend", service: "automation", command: /automation-backend\/src\/main/ },
  { name: "static server", service: "static", command: /scripts\/static-server\.ts/ },
  { name: "ingress", service: "ingress", command: /scripts\/ingress\.ts/ },
  { name: "launcher", service: "launcher", command: /scripts\/dev-with-automation\.ts/ },
];
/**
 * These come back after a kill and may be hit again. A killed agent server or automation backend
 * stays away, so killSomething leaves it out from then on.
 */
const RESTARTED_SERVICES = ["static", "ingress"];

/**
 * The random wait before a kill: up to 6 seconds after a launch, so that it can hit the start, and
 * up to 1.5 seconds on a stack that has already lost something.
 */
const START_MS = 6000;
const RESTART_MS = 1500;
/** Less than the minute that the launcher gives an agent server which is there but does not answer. */
const SETTLE_MS = 40_000;
/** How long what is left may run: after an orderly stop, and after the launcher was killed. */
const LEFT_MS = 500;
const LEFT_ALONE_MS = 5000;

/**
 * The services killed so far, oldest first: the last entry tells settle and checkEnd what to
 * expect, and repeated ones count towards the limit of restarts.
 */
type Stack = LaunchForTest & { killed: string[] };

const [kills = 50, seed = Date.now() % 100_000] = process.argv.slice(2).map(Number);
let draws = 0;

/** A number below the limit. The same seed gives the same numbers. */
function random(limit: number): number {
  // The seed is hashed with the count of draws, and the first four bytes become a share from 0 to
  // just below 1. A share of 0.5 with a limit of 7 gives 3.5, which killSomething floors to index
  // 3. One more call shifts the numbers after it.
  draws += 1;
  const digest = createHash("sha256").update(`${seed} ${draws}`).digest();
  return (digest.readUInt32LE() / 2 ** 32) * limit;
}

async function until(
  what: string,
  isSo: () => Promise<boolean> | boolean,
  limitMs = SETTLE_MS,
): Promise<void> {
  const deadline = Date.now() + limitMs;
  while (!(await isSo())) {
    if (Date.now() > deadline) throw new Error(`Not within ${limitMs} ms: ${what}.`);
    await pause(50);
  }
}

const { home, ports, launch, findProcesses, remove } = await prepareLaunches();
const page = join(home, "page");
await mkdir(page);
await writeFile(join(page, "index.html"), "<head></head>");

async function answers(path: string): Promise<boolean> {
  try {
    const address = `http://localhost:${ports.get("ingress")}${path}`;
    return (await fetch(address, { signal: AbortSignal.timeout(2000) })).ok;
  } catch {
    return false;
  }
}

const isRunning = ({ launcher }: Stack) => isProcessRunning(launcher);
const hasLogged = ({ readOutput }: Stack, text: string) => stripAnsi(readOutput()).includes(text);

async function killSomething({ killed }: Stack): Promise<string> {
  const targets = TARGETS.filter(
    ({ service }) => RESTARTED_SERVICES.includes(service) || !killed.includes(service),
  );
  const target = targets[Math.floor(random(targets.length))] ?? targets[0];
  if (!target) throw new Error("There is nothing left to kill.");
  let id: number | undefined;
  // The moment may come before the service has been started, so this waits for a process whose
  // command line matches.
  await until(`the ${target.name} runs`, () => {
    [id] = [...findProcesses()].find(([, line]) => target.command.test(line)) ?? [];
    return id !== undefined;
  });
  process.kill(Number(id), "SIGKILL");
  killed.push(target.service);
  return target.name;
}

/** Waits until the stack has dealt with its last loss; tells how. */
async function settle(stack: Stack): Promise<string> {
  const { killed } = stack;
  const service = killed.at(-1) ?? "";
  const isRestarted = RESTARTED_SERVICES.includes(service);
  // After its fourth loss the service is not expected back, and the launcher has to end; checkEnd
  // then looks for "exited 4 times" in its output.
  if (isRestarted && killed.filter((name) => name === service).length > 3) {
    await until("the stack ends", () => !isRunning(stack));
  }
  if (service === "launcher") await until("the launcher is gone", () => !isRunning(stack));
  if (service === "automation") {
    // The outcome depends on the moment: killed during startup, the backend takes the stack down;
    // once it has logged that it is ready, the stack goes on without it.
    const isHealthy = () => hasLogged(stack, "[automation] Ready at");
    await until("the stack ends", () => !isRunning(stack) || isHealthy());
  }
  if (!isRunning(stack)) return "the stack ended";
  await until("the page answers", () => answers("/"));
  const hasAgentServer = !killed.includes("agent-server");
  // After the agent server was killed, this waits until /server_info no longer answers; otherwise
  // until it does.
  await until(`the agent server answers: ${hasAgentServer}`, async () => {
    return (await answers("/server_info")) === hasAgentServer;
  });
  return isRestarted ? "restarted" : "the stack went on";
}

async function checkEnd(stack: Stack, wasStopped: boolean): Promise<void> {
  await until("the launcher ends", () => !isRunning(stack));
  const { exitCode } = stack.launcher;
  const wasKilled = stack.killed.at(-1) === "launcher";
  const hasFailed = /exited (4 times|during startup)/.test(stack.readOutput());
  // Three ends are right: the launcher was killed, it was stopped and returned 0, or it returned 1
  // and its output tells of the failure. The third also holds after a stop, since the signal may
  // reach a stack that is already failing.
  if (!wasKilled && !(exitCode === 0 && wasStopped) && !(exitCode === 1 && hasFailed)) {
    throw new Error(`The launcher ended with ${exitCode ?? stack.launcher.signalCode}.`);
  }
  const limitMs = wasKilled ? LEFT_ALONE_MS : LEFT_MS;
  await until("every process is gone", () => findProcesses().size === 0, limitMs);
  const free = await Promise.all([...ports.values()].map((port) => tryPort(port)));
  if (free.includes(false)) throw new Error("A port is still taken.");
}

console.log(`${kills} kills with the seed ${seed}`);
const outcomes = new Map<string, number>();
let stack: Stack | undefined;
try {
  for (let kill = 1; kill <= kills; kill += 1) {
    const moment = random(stack ? RESTART_MS : START_MS);
    stack ??= { ...launch(["--static", "--static-dir", page]), killed: [] };
    await pause(moment);
    const name = await killSomething(stack);
    // One kill in five is followed by SIGTERM without waiting for the stack to settle, so that the
    // stop can meet a restart that is still going on.
    const isStoppedAtOnce = random(1) < 0.2;
    if (isStoppedAtOnce) await pause(random(RESTART_MS));
    const outcome = isStoppedAtOnce ? "stopped right after" : await settle(stack);
    console.log(`${kill}. ${name}: ${outcome}`);
    outcomes.set(outcome, (outcomes.get(outcome) ?? 0) + 1);
    const isStopped = isStoppedAtOnce || kill === kills || random(1) < 0.2;
    if (isStopped) stack.launcher.kill("SIGTERM");
    // A stack that is neither stopped nor ended stays for the next round, with its list of losses.
    // Otherwise its processes and ports must be gone before another is launched, which uses the
    // same ports.
    if (isStopped || !isRunning(stack)) {
      await checkEnd(stack, isStopped);
      stack = undefined;
    }
  }
  console.log("Nothing left behind:", Object.fromEntries(outcomes));
} catch (error) {
  console.log(stack?.readOutput().slice(-5000), [...findProcesses()]);
  throw error;
} finally {
  // An exit that has already happened is not announced again, so this waits only for a launcher
  // that still runs.
  if (stack && isRunning(stack)) {
    stack.launcher.kill("SIGTERM");
    await once(stack.launcher, "exit");
  }
  await remove();
}
