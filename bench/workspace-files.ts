/**
 * A workspace of 100,000 files, listed through the agent server and by its own `find`, and texts of
 * 5 MB as the files tab shows them:
 * node --import tsx bench/workspace-files.ts
 */
import { execFile } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { BashClient } from "@velquin/agent-server-client";
import { startServer } from "../platform/agent-server/src/start-server.ts";
import { buildFindCommand, parseFileList } from "../src/api/workspace-files/file-list-command.ts";
import { getMedian } from "./get-median.ts";
import { measureInPage } from "./measure-in-page.ts";

const FOLDERS = 1000;
const FILES_EACH = 100;
const ROUNDS = 15;
const TEXT_LENGTH = 5_000_000;

const run = promisify(execFile);

/**
 * Runs the work 15 times in sequence and takes the median, so a slow first round hardly counts.
 */
async function measure(work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const start = performance.now();
    await work();
    times.push(performance.now() - start);
  }
  return getMedian(times);
}

async function measureListing(folder: string): Promise<void> {
  for (let index = 0; index < FOLDERS; index++) {
    // Spreads the folders over 30 parents: folder 31 goes to part-1/folder-31.
    const directory = join(folder, "work", `part-${index % 30}`, `folder-${index}`);
    mkdirSync(directory, { recursive: true });
    for (let file = 0; file < FILES_EACH; file++) writeFileSync(join(directory, `${file}.ts`), "");
  }
  const server = await startServer({
    host: "127.0.0.1",
    port: 0,
    environment: { HOME: folder, VQ_SECRET_KEY: "secret", VQ_SESSION_API_KEYS_0: "key" },
    log: { info() {}, warn() {}, error: console.error },
  });
  try {
    const cwd = join(folder, "work");
    const excludedPatterns = [".git", "node_modules", "dist", "build"];
    const command = buildFindCommand({ excludedPatterns, maxFiles: 0, includeSymlinks: false });
    // The same command in the same folder, without the server, is the yardstick. Node's default
    // limit of 1 MB for the output is too small for 100,000 paths.
    const find = await measure(() => run("sh", ["-c", command], { cwd, maxBuffer: 1e9 }));
    const client = new BashClient({ host: server.address, apiKey: "key" });
    let count = 0;
    // Parsing belongs to the measured time. The count is that of the last round, and printing it
    // shows whether the list was complete.
    const list = await measure(async () => {
      const { stdout } = await client.executeCommand({ command, cwd, timeout: 30 });
      count = parseFileList(stdout, 0).paths.length;
    });
    console.log(
      `${count} files: ${list.toFixed(0)} ms, ${(list / find).toFixed(2)} times their find`,
    );
  } finally {
    // Closed before the caller removes the folder that is the server's HOME.
    await server.close();
  }
}

const home = mkdtempSync(join(tmpdir(), "bench-files-"));
try {
  // The files are removed before the pages are measured, also when the listing fails.
  await measureListing(home);
} finally {
  rmSync(home, { recursive: true });
}

/**
 * The name and the line go to the page with a number of repeats, not the 5 MB themselves: the 8
 * characters of the JSON piece make 625,000 repeats. That piece has no line break, so its repeats
 * form a single line.
 */
const LINES = {
  "notes.txt": "A line of a long text, of which there are very many.\n",
  "code.ts": 'export const value = { name: "text", list: [1, 2, 3] }; // and so on\n',
  "data.json": "[1,2,3],",
};
await measureInPage("source-page.jsx", async ({ call }) => {
  for (const [path, line] of Object.entries(LINES)) {
    const { opening, scrolling } = await call<{ opening: number; scrolling: number }>(
      "showSource",
      path,
      line,
      Math.ceil(TEXT_LENGTH / line.length),
    );
    console.log(
      `${path} of 5 MB: the longest task ${opening} ms to open it, ${scrolling} ms to scroll`,
    );
  }
});
