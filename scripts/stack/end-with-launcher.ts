import { spawn, type ChildProcess } from "node:child_process";

/**
 * Remembers the last line that it has read. Its input ends with the launcher, however that one ends.
 * What is left of the groups is looked up each second, long before the system gives an id out again.
 */
const WATCH = `
while read -r line; do groups=$line; done
signal=TERM
for second in 1 2 3; do
  left=
  for group in $groups; do kill -s $signal -- "$group" && left="$left $group"; done
  groups=$left
  [ "$groups" ] || exit
  sleep 1
  signal=0
done
kill -s KILL -- $groups`;

const groups = new Set<number>();
let watcher: ReturnType<typeof startWatcher> | null = null;

/**
 * Has the process group that a service leads ended when the launcher is gone, even if it was killed.
 * One small process watches over all of them. Windows ends the children of a killed launcher itself:
 * Node puts them into a job that closes with it.
 */
export function endWithLauncher({ pid }: ChildProcess): void {
  if (pid === undefined || process.platform === "win32") return;
  groups.add(pid);
  tellWatcher();
}

/** Takes out a group that has ended: its id may come to belong to somebody else. */
export function forgetGroup({ pid }: ChildProcess): void {
  if (pid !== undefined && groups.delete(pid)) tellWatcher();
}

function tellWatcher(): void {
  watcher ??= startWatcher();
  watcher.stdin.write(`${[...groups].map((pid) => -pid).join(" ")}\n`);
}

function startWatcher() {
  const child = spawn("/bin/sh", ["-c", WATCH], {
    // Whoever kills the launcher's own group must not reach it.
    detached: true,
    // For `sleep`, which not every system has in the same place.
    env: { PATH: process.env.PATH },
    stdio: ["pipe", "ignore", "ignore"],
  });
  child.unref();
  child.stdin.on("error", () => {});
  // The next one gets the whole list again.
  child.once("exit", () => (watcher = null));
  return child;
}
