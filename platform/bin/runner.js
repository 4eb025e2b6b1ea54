// `uv` and `uvx` for a machine without Python: they start the servers of this folder under the
// command lines of the real ones. VQ_PLATFORM=real hands over to the programs installed here.
import { spawn } from "node:child_process";
import { accessSync, appendFileSync, constants, realpathSync } from "node:fs";
import { delimiter, join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { fileURLToPath } from "node:url";

const OPTIONS_WITH_A_VALUE = new Set([
  "--python",
  "--constraints",
  "--from",
  "--with",
  "--with-editable",
  "--project",
]);

const AUTOMATION_APP = "velquin.automation.app:app";

/** The server program that a command line asks for, with the server's own arguments; or null. */
function findServer(args) {
  const start = args.findIndex(
    (argument, index) =>
      (argument === "agent-server" || argument === "uvicorn") &&
      !OPTIONS_WITH_A_VALUE.has(args[index - 1]),
  );
  if (start === -1) return null;
  const rest = args.slice(start + 1);
  if (args[start] === "agent-server") return { program: "../agent-server/src/main.ts", rest };
  if (rest[0] !== AUTOMATION_APP) return null;
  return { program: "../automation-backend/src/main.ts", rest: rest.slice(1) };
}

/** The next program of that name on the search path after this one. */
function findInstalled(name) {
  const own = realpathSync(join(import.meta.dirname, name));
  for (const folder of (process.env.PATH ?? "").split(delimiter)) {
    const candidate = join(folder || ".", name);
    try {
      accessSync(candidate, constants.X_OK);
      if (realpathSync(candidate) !== own) return candidate;
    } catch {
      // Not in this folder.
    }
  }
  return null;
}

function fail(sentence) {
  console.error(sentence);
  process.exitCode = 1;
}

/** Runs a program in this one's place: same streams, folder, environment and process group. */
function become(command, args) {
  const passOn = (signal) => {
    // A signal to the whole group has reached the child as well. Only a child that is still there
    // after a moment needs it from here; sent twice at once it could cut an orderly stop short.
    setTimeout(() => child.kill(signal), 500);
  };
  process.on("SIGINT", passOn).on("SIGTERM", passOn);
  const child = spawn(command, args, { stdio: "inherit" });
  child.on("error", (error) => {
    fail(`${command} could not be started: ${error.message}`);
    process.exit();
  });
  child.on("exit", (code, signal) => {
    if (signal === null) process.exit(code);
    process.off("SIGINT", passOn).off("SIGTERM", passOn);
    process.kill(process.pid, signal);
  });
}

async function showProgress(milliseconds) {
  const end = Date.now() + milliseconds;
  for (let left = milliseconds; left > 0; left = end - Date.now()) {
    const done = Math.round(100 * (1 - left / milliseconds));
    process.stderr.write(`\r\u001b[2K\u001b[36mPreparing packages...\u001b[0m ${done} %`);
    await pause(Math.min(left, 100));
  }
  process.stderr.write("\n");
}

/** @param {"uv" | "uvx"} name @param {string[]} args */
export async function run(name, args) {
  if (process.env.VQ_PLATFORM === "real") {
    const installed = findInstalled(name);
    if (installed) return become(installed, args);
    return fail(`VQ_PLATFORM is "real", but no installed ${name} was found on the search path.`);
  }

  const { STAND_IN_UV_DELAY_MS, STAND_IN_UV_EXIT, STAND_IN_UV_LOG, STAND_IN_UV_VERSION } =
    process.env;
  if (STAND_IN_UV_LOG) {
    const call = { program: name, args, cwd: process.cwd() };
    appendFileSync(STAND_IN_UV_LOG, `${JSON.stringify(call)}\n`);
  }
  if (args[0] === "--version") {
    console.log(`${name} ${STAND_IN_UV_VERSION || "0.10.0"}`);
    return;
  }
  if (STAND_IN_UV_DELAY_MS) await showProgress(Number(STAND_IN_UV_DELAY_MS));
  if (STAND_IN_UV_EXIT) {
    process.exitCode = Number(STAND_IN_UV_EXIT);
    return;
  }
  const server = findServer(args);
  if (!server) {
    return fail(`This ${name} only starts the agent server and the automation backend.`);
  }
  const program = fileURLToPath(new URL(server.program, import.meta.url));
  become(process.execPath, ["--import", import.meta.resolve("tsx"), program, ...server.rest]);
}
