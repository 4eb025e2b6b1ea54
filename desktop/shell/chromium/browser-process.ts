import { spawn, type ChildProcess } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Readable, Writable } from "node:stream";
import { openBrowserConnection, type Connection } from "./browser-connection.ts";

export type BrowserProcess = Connection & {
  process: ChildProcess;
  /** Starts the same program once more; the running browser takes that start over. */
  startAgain: (...flags: string[]) => ChildProcess;
};

/** Starts the browser without a window; null when another process already uses the profile. */
async function startWithProfile(program: string, profile: string): Promise<BrowserProcess | null> {
  const flags = [
    `--user-data-dir=${profile}`,
    "--no-first-run",
    "--no-default-browser-check",
    "--force-dark-mode",
    "--hide-crash-restore-bubble",
    // Its sandbox does not start for root; the second flag spares every window a warning of that.
    ...(process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : []),
  ];
  const browser = spawn(program, ["--no-startup-window", "--remote-debugging-pipe", ...flags], {
    stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
  });
  let complaints = "";
  browser.stderr?.on("data", (chunk: Buffer) => (complaints = (complaints + chunk).slice(-2000)));
  const ended = new Promise<number | null>((resolve, reject) => {
    browser.once("error", reject);
    browser.once("exit", resolve);
  });
  const connection = openBrowserConnection(
    browser.stdio[3] as Writable,
    browser.stdio[4] as Readable,
  );
  const answered = connection.session.ask("Browser.getVersion").catch(() => null);
  if (await Promise.race([answered, ended.then(() => null)])) {
    const startAgain = (...more: string[]) =>
      spawn(program, [...flags, ...more], { stdio: "ignore" });
    return { ...connection, process: browser, startAgain };
  }
  if ((await ended) === 0) return null;
  throw new Error(`${program} could not start.\n${complaints.trim()}`);
}

/** The processes of a browser that was just ended may still write for a moment. */
function removeProfile(profile: string): void {
  for (let attempt = 1; attempt <= 20; attempt += 1) {
    try {
      return rmSync(profile, { recursive: true, force: true });
    } catch {
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 50);
    }
  }
}

/** Starts a browser that ends with this process. */
export async function startBrowserProcess(
  program: string,
  profile: string,
): Promise<BrowserProcess> {
  const browser = await startWithProfile(program, profile);
  if (browser) {
    process.once("exit", () => browser.process.kill());
    return browser;
  }
  // The application runs already. This start needs windows of its own to say that it cannot.
  const temporaryProfile = mkdtempSync(join(tmpdir(), "velquin-agent-tavrel-"));
  let second: BrowserProcess | null = null;
  process.once("exit", () => {
    second?.process.kill("SIGKILL");
    removeProfile(temporaryProfile);
  });
  second = await startWithProfile(program, temporaryProfile);
  if (!second) throw new Error(`${program} ended at once.`);
  return second;
}
