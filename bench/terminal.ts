/**
 * A terminal that opens on 50 MB of output, and what is left of it in memory once it is closed:
 * node --import tsx bench/terminal.ts
 */
import { measureInPage } from "./measure-in-page.ts";

const CASES: [name: string, outputs: number, length: number][] = [
  ["one short output", 1, 1000],
  // As long as the agent server lets them be.
  ["1,700 outputs of 30 KB", 1700, 30_000],
];

type Opening = { duration: number; tasks: number[] };

await measureInPage("terminal-page.jsx", async ({ call, measureHeap }) => {
  // Code that has never run is slow, and stays in memory.
  await call("openTerminal", 1, 1000);
  await call("closeTerminal");

  const table: Record<string, Record<string, string>> = {};
  for (const [name, outputs, length] of CASES) {
    const before = await measureHeap();
    const { duration, tasks } = await call<Opening>("openTerminal", outputs, length);
    await call("closeTerminal");
    table[name] = {
      "readable after": `${duration.toFixed(0)} ms`,
      "longest task": tasks.length === 0 ? "under 50 ms" : `${Math.max(...tasks)} ms`,
      "memory left": `${((await measureHeap()) - before).toFixed(1)} MB`,
    };
  }
  console.table(table);
});
