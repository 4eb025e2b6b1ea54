import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";

/** A variable that a program hands on to all that it starts, whatever group that makes for itself. */
export const PROGRAM_MARK = "VELQUIN_AGENT_PROGRAM";
/** Begins the marks of all programs of this server. */
export const SERVER_ID = randomUUID();

/**
 * Remembers the last line that it has read. Its input ends with the server, however that one ends. Only
 * Linux shows who carries the mark.
 */
const WATCH = `
while read -r line; do groups=$line; done
[ "$groups" ] || exit
for signal in TERM KILL; do
  kill -s $signal -- $groups
  for file in $(grep -lszF -- "$1" /proc/[0-9]*/environ); do
    process=\${file%/environ}
    kill -s $signal "\${process#/proc/}"
  done
  [ $signal = KILL ] || sleep 1
done`;

const RETRY_MS = 1000;

const groups = new Set<number>();
let watcher: ReturnType<typeof startWatcher> | null = null;

/**
 * Has a process group ended when this server is gone, even if it was killed. Returns what takes the
 * group out again. One small process watches over all of them.
 */
export function endWithServer(pid: number): () => void {
  if (process.platform === "win32") return () => {};
  groups.add(pid);
  tellWatcher();
  return () => {
    if (groups.delete(pid)) tellWatcher();
  };
}

function tellWatcher(): void {
  watcher ??= startWatcher();
  watcher?.stdin.write(`${[...groups].map((pid) => -pid).join(" ")}\n`);
}

function startWatcher() {
  const child = spawn("/bin/sh", ["-c", WATCH, "watch", `${PROGRAM_MARK}=${SERVER_ID}`], {
    // Whoever kills the server's own group must not reach it.
    detached: true,
    env: {},
    stdio: ["pipe", "ignore", "ignore"],
  });
  child.once("error", () => {});
  if (child.pid === undefined) {
    // For want of free files, for example. Until then nothing watches, but everything works.
    setTimeout(tellWatcher, RETRY_MS).unref();
    return null;
  }
  child.unref();
  child.stdin.on("error", () => {});
  // The next one gets the whole list again.
  child.once("exit", () => (watcher = null));
  return child;
}
