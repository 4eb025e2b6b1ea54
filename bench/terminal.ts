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

type Opening = { duration: number; longestTask: number };

await measureInPage("terminal-page.html", async (page) => {
  const open = (outputs: number, length: number) =>
    page.evaluate<Opening, number[]>(
      (values) => Reflect.apply(Reflect.get(window, "openTerminal"), null, values),
      [outputs, length],
    );
  const session = await page.context().newCDPSession(page);
  const measureHeap = async () => {
    await session.send("HeapProfiler.collectGarbage");
    return (await session.send("Runtime.getHeapUsage")).usedSize / 1_000_000;
  };
  const close = () => page.evaluate(() => Reflect.get(window, "closeTerminal")());
  // Code that has never run is slow, and stays in memory.
  await open(1, 1000);
  await close();

  const table: Record<string, Record<string, string>> = {};
  for (const [name, outputs, length] of CASES) {
    const before = await measureHeap();
    const { duration, longestTask } = await open(outputs, length);
    await close();
    table[name] = {
      "readable after": `${duration.toFixed(0)} ms`,
      "longest task": longestTask === 0 ? "under 50 ms" : `${longestTask} ms`,
      "memory left": `${((await measureHeap()) - before).toFixed(1)} MB`,
    };
  }
  console.table(table);
});
