import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { once } from "node:events";

/** A variable that a program hands on to all that it starts, whatever group that makes for itself. */
export const PROGRAM_MARK = "VELQUIN_AGENT_PROGRAM";
/** Begins the marks of all programs of this server. */
export const SERVER_ID = randomUUID();
/** Commands have this one. The one above may be that of a program around this server. */
export const COMMAND_MARK = "VELQUIN_AGENT_SERVER";

/**
 * Remembers the last line that it has read. Its input ends with the server, however that one ends. Only
 * Linux shows who carries the server's id.
 */
const WATCH = `
while read -r line; do groups=$line; done
for signal in TERM 0 0 0 0 0 0 0 0 0 KILL; do
  left=
  for target in $groups $(grep -lszF -- "$1" /proc/[0-9]*/environ | cut -d / -f 3); do
    kill -s $signal -- "$target" && left=yes
  done
  [ "$left" ] || exit
  sleep 0.1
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

/** Ends all of that before this server does; resolves once it is gone. Nothing may be started after it. */
export async function endPrograms(): Promise<void> {
  if (!watcher) return;
  const ended = once(watcher, "exit");
  watcher.ref();
  watcher.stdin.end();
  await ended;
}

function tellWatcher(): void {
  watcher ??= startWatcher();
  watcher?.stdin.write(`${[...groups].map((pid) => -pid).join(" ")}\n`);
}

function startWatcher() {
  const child = spawn("/bin/sh", ["-c", WATCH, "watch", SERVER_ID], {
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
