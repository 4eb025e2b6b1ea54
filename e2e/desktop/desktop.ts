import { spawn, spawnSync, type ChildProcess } from "node:child_process";
import { once } from "node:events";
import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { delimiter, join, resolve } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { chromium, expect, type Browser, type Page } from "@playwright/test";
import { findChromium } from "../../scripts/find-chromium.ts";
import { findProcesses } from "../../scripts/stack/surroundings-for-test.ts";
import { createSurroundings, type Surroundings } from "../create-surroundings.ts";
import { test as base } from "../journey.ts";

const root = resolve(import.meta.dirname, "../..");

export type Desktop = {
  /** The page of the window that shows an address beginning like this, once there is one. */
  findPage(address: string): Promise<Page>;
  pages(): string[];
  /** The exit code, once the application has ended. */
  ended: Promise<number | null>;
};

/** What the system would do with an address is only noted. */
export async function readOpenedOutside(home: string): Promise<string[]> {
  const opened = await readFile(join(home, "opened-outside"), "utf8").catch(() => "");
  return opened.split("\n").filter(Boolean);
}

/** Programs that stand before the machine's own on the search path of the application. */
async function writePrograms(folder: string): Promise<string> {
  await mkdir(folder);
  const write = async (name: string, command: string) => {
    const file = join(folder, name);
    await writeFile(file, `#!/bin/sh\n${command}\n`, { mode: 0o755 });
    return file;
  };
  await write("xdg-open", 'echo "$1" >> "$HOME/opened-outside"');
  // The same browser, with a second door for the test.
  return write("browser", `exec "${findChromium()}" --remote-debugging-port=0 "$@"`);
}

/** Connects as soon as the application has started its browser. */
async function connect(profile: string, application: ChildProcess): Promise<Browser> {
  while (application.exitCode === null) {
    const port = await readFile(join(profile, "DevToolsActivePort"), "utf8").catch(() => "");
    if (port) return chromium.connectOverCDP(`http://127.0.0.1:${port.split("\n")[0]}`);
    await pause(50);
  }
  throw new Error("The application has ended before it opened a window.");
}

async function findPage(browser: Browser, address: string): Promise<Page> {
  let found: Page | undefined;
  // A page that is about to show an address has another one first.
  const find = () => {
    const pages = browser.contexts().flatMap((context) => context.pages());
    found = pages.find((page) => page.url().startsWith(address));
    return found !== undefined;
  };
  await expect.poll(find, { timeout: 40_000 }).toBe(true);
  return found as Page;
}

type Fixtures = {
  surroundings: Surroundings;
  startDesktop: (environment?: NodeJS.ProcessEnv) => Promise<Desktop>;
};

/** A Playwright test that starts the desktop application, with its windows on a hidden display. */
export const test = base.extend<Fixtures, { display: string }>({
  display: [
    // eslint-disable-next-line no-empty-pattern -- Playwright reads the names of the fixtures from this pattern.
    async ({}, provide) => {
      if (spawnSync("Xvfb", ["-help"]).error) return provide("");
      const server = spawn("Xvfb", ["-displayfd", "3", "-screen", "0", "1600x1000x24"], {
        stdio: ["ignore", "ignore", "ignore", "pipe"],
      });
      const [number] = (await once(server.stdio[3] ?? server, "data")) as [Buffer];
      await provide(`:${number.toString().trim()}`);
      server.kill();
    },
    { scope: "worker" },
  ],

  // eslint-disable-next-line no-empty-pattern -- as above
  surroundings: async ({}, provide) => {
    const surroundings = await createSurroundings();
    await provide(surroundings);
    await rm(surroundings.home, { recursive: true, force: true, maxRetries: 5 });
  },

  startDesktop: async ({ surroundings, display, pageErrors }, provide, testInfo) => {
    testInfo.skip(!display, "The desktop's windows need Xvfb (for example: apt-get install xvfb).");
    const { home } = surroundings;
    const programs = join(home, "programs");
    const browserProgram = await writePrograms(programs);
    const stops: (() => Promise<void>)[] = [];
    await provide(async (environment) => {
      const desktop = spawn(process.execPath, ["--import", "tsx", "desktop/main.ts"], {
        cwd: root,
        env: {
          ...surroundings.environment,
          DISPLAY: display,
          XDG_CONFIG_HOME: join(home, ".config"),
          VQ_TAVREL_CHROMIUM: browserProgram,
          PATH: [programs, process.env.PATH].join(delimiter),
          ...environment,
        },
        stdio: ["ignore", "pipe", "pipe"],
      });
      const output: Buffer[] = [];
      for (const stream of [desktop.stdout, desktop.stderr]) {
        stream.on("data", (chunk: Buffer) => output.push(chunk));
      }
      const ended = new Promise<number | null>((resolveEnd) => desktop.once("exit", resolveEnd));
      stops.push(async () => {
        desktop.kill();
        await ended;
        // Its browser may still write into the home folder for a moment.
        await expect.poll(() => findProcesses(home).size).toBe(0);
        await testInfo.attach("output", { body: Buffer.concat(output), contentType: "text/plain" });
      });
      const profile = join(home, ".config", "Velquin Agent Tavrel (Chromium)", "Browser");
      const browser = await connect(profile, desktop);
      stops.push(() => browser.close());
      browser.contexts().forEach(pageErrors.watch);
      return {
        ended,
        findPage: (address) => findPage(browser, address),
        pages: () => browser.contexts().flatMap((context) => context.pages().map((p) => p.url())),
      };
    });
    pageErrors.stop();
    for (const stop of stops.toReversed()) await stop();
  },
});
