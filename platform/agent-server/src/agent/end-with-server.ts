import { spawn } from "node:child_process";

/** Remembers the last line that it has read. Its input ends with the server, however that one ends. */
const WATCH = `
while read -r line; do groups=$line; done
[ "$groups" ] || exit
kill -s TERM -- $groups
sleep 1
kill -s KILL -- $groups`;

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
  watcher.stdin.write(`${[...groups].map((pid) => -pid).join(" ")}\n`);
}

function startWatcher() {
  const child = spawn("/bin/sh", ["-c", WATCH], {
    // Whoever kills the server's own group must not reach it.
    detached: true,
    env: {},
    stdio: ["pipe", "ignore", "ignore"],
  });
  child.unref();
  child.stdin.on("error", () => {});
  // The next one gets the whole list again.
  child.once("exit", () => (watcher = null));
  return child;
}
