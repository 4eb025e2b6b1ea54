import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { join } from "node:path";
import type { BrowserContext, Response } from "playwright-core";
import {
  onceFilesAreFree,
  untilFileIsFree,
} from "../../../../server-kit/src/files/patient-files.ts";
import { withoutStackKeys } from "../../../../server-kit/src/secrets/stack-keys.ts";

/** For a page to answer, and for an element to be found. */
const PATIENCE_MS = 15_000;

export type BrowserOptions = {
  /** A Chromium, or a browser built on it. */
  program: string;
  /** Ports that no page reaches, since who gets through to them may do anything on this machine. */
  closedPorts: number[];
  /** The system's own page has it. */
  sessionKey: string | null;
};

export type RunningBrowser = {
  context: BrowserContext;
  /** Resolves when it is certain that no tab shows the system's own page. */
  keepOwnPagesOut(): Promise<void>;
  close(): Promise<void>;
};

/**
 * Starts a browser without a window and with a profile of its own, in `folder`. It ends with this
 * process at the latest, since it is led through a pipe.
 */
export async function startBrowser(
  folder: string,
  { program, closedPorts, sessionKey }: BrowserOptions,
): Promise<RunningBrowser> {
  // Node would remember that it could not load it.
  await untilFileIsFree();
  // The library takes a moment to load, which only those who browse have to wait.
  const { chromium } = await import("playwright-core");
  await mkdir(folder, { recursive: true });
  const profile = await mkdtemp(join(folder, "profile-"));
  const removeProfile = () => rm(profile, { recursive: true, force: true, maxRetries: 10 });
  const closed = closedPorts.map((port) => `MAP *:${port} ~NOTFOUND`);
  const launch = () =>
    chromium
      .launchPersistentContext(profile, {
        executablePath: program,
        // Certificates and settings of the user lie in his home folder.
        env: { ...withoutStackKeys(process.env), HOME: profile },
        // It does not start for root.
        chromiumSandbox: process.getuid?.() !== 0,
        args: [`--host-resolver-rules=${closed.join(",")}`, "--disk-cache-size=50000000"],
        acceptDownloads: false,
        viewport: { width: 1280, height: 800 },
        handleSIGHUP: false,
        handleSIGINT: false,
        handleSIGTERM: false,
      })
      .catch((error: Error) => {
        // The library tells the reason only in words.
        throw Object.assign(error, { code: /\bE[MN]FILE$/m.exec(error.message)?.[0] });
      });
  const context = await onceFilesAreFree(launch).catch(async (error: unknown) => {
    await removeProfile();
    throw error;
  });

  context.setDefaultTimeout(PATIENCE_MS);

  /**
   * Whoever opens the system's own page on this machine gets the key to everything with it. The
   * agent must not become its user: it could allow itself what the user is asked about.
   */
  async function closeOwnPage(response: Response): Promise<void> {
    const text = await response.text().catch(() => "");
    if (text.includes(JSON.stringify(sessionKey))) await response.frame().page().close();
  }
  const checks = new Set<Promise<void>>();
  context.on("response", (response) => {
    if (sessionKey === null || !response.request().isNavigationRequest()) return;
    const check = closeOwnPage(response)
      .catch(() => context.close())
      .finally(() => checks.delete(check));
    checks.add(check);
  });

  return {
    context,
    async keepOwnPagesOut() {
      await Promise.all(checks);
    },
    async close() {
      await context.close();
      await removeProfile();
    },
  };
}
