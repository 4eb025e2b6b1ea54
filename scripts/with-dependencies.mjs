// Runs one of our TypeScript programs on a fresh checkout: installs what the lock file names first.
// With --env-file before the program it gets the settings in `.env`, unless the environment has them.
// Plain JavaScript without imports of ours, because nothing is installed when it starts.
import { spawn, spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";

const root = resolve(import.meta.dirname, "..");
const stamp = join(root, "node_modules", ".installed-lock");

const [major = 0, minor = 0] = process.versions.node.split(".").map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Node 20.19 or newer is needed; this is ${process.versions.node}.`);
  process.exit(1);
}

const hashOfLock = () =>
  createHash("sha256")
    .update(readFileSync(join(root, "package-lock.json")))
    .digest("hex");
if (!existsSync(stamp) || readFileSync(stamp, "utf8") !== hashOfLock()) {
  console.log("Installing dependencies (only after they have changed)...");
  // No package of ours needs its install script, and some would download a program of their own.
  // What was downloaded before is not asked for again: the lock file names its hash.
  const install = spawnSync(
    "npm",
    ["install", "--ignore-scripts", "--prefer-offline", "--loglevel=error"],
    { cwd: root, stdio: "inherit", shell: process.platform === "win32" },
  );
  if (install.status !== 0) {
    console.error("The dependencies could not be installed. Check the network and try again.");
    process.exit(install.status ?? 1);
  }
  writeFileSync(stamp, hashOfLock());
}

const words = process.argv.slice(2);
if (words[0] === "--env-file") {
  words.shift();
  const settings = join(root, ".env");
  if (existsSync(settings)) process.loadEnvFile(settings);
}
const [program = "", ...programArguments] = words;
const child = spawn(
  process.execPath,
  ["--import", "tsx", join(root, program), ...programArguments],
  // By the channel a launcher notices when this process was killed.
  { cwd: root, stdio: ["inherit", "inherit", "inherit", "ipc"] },
);
// A signal from the terminal reaches the child by itself; one sent to this process alone is passed on.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) {
  process.on(signal, () => {
    if (signal !== "SIGINT") child.kill(signal);
  });
}
// Nor does the shell pass one on that npm puts in between: told to stop, it only ends itself.
if (process.env.npm_lifecycle_event) {
  const shell = process.ppid;
  const watch = setInterval(() => {
    if (process.ppid === shell) return;
    clearInterval(watch);
    child.kill("SIGTERM");
  }, 1000).unref();
}
child.on("exit", (code, signal) => {
  process.exitCode = code ?? (signal ? 1 : 0);
});
