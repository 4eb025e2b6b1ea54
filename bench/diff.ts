/**
 * The comparison of two texts of 20,000 lines, and what is left of it in memory once it is closed:
 * node --import tsx bench/diff.ts
 */
import { measureInPage } from "./measure-in-page.ts";

const LINES = 20_000;

type Opening = { duration: number; tasks: number[] };
type Scrolling = { steps: number; tasks: number[] };

/**
 * Index 10 gives four spaces and const value10 = readAddress(page, "70"); // step 10. Indexes 8,
 * 17 and 26 are the same lone brace, so the text has repeated lines among unique ones.
 */
const writeLine = (index: number) =>
  index % 9 === 8
    ? "}"
    : `${"  ".repeat(index % 4)}const value${index} = readAddress(page, "${index * 7}"); // step ${index % 31}`;
const original = Array.from({ length: LINES }, (_, index) => writeLine(index));

/** Every so many lines one is changed, one added and one taken away. */
const changeEvery = (distance: number) =>
  original.flatMap((line, index) => {
    if (index % distance === 1) return [line.replace("value", "result")];
    if (index % distance === 2) return [line, "", `added(${index});`];
    return index % distance === 3 ? [] : [line];
  });

/**
 * The status is passed on to the comparison. In the case of one long line the second text starts
 * nine characters later, so the two differ from their very beginning.
 */
const CASES: [name: string, status: string, original: string[], modified: string[]][] = [
  ["a change in 1,000 lines", "M", original, changeEvery(1000)],
  ["a change in 10 lines", "M", original, changeEvery(10)],
  ["rewritten", "M", original, original.map((_, index) => `other(${index});`)],
  ["new", "A", [], original],
  [
    "one line of 1 MB",
    "M",
    [original.join("").slice(0, 1_000_000)],
    [original.join("").slice(9, 1_000_000)],
  ],
];

const describeTasks = (tasks: number[]) =>
  tasks.length === 0 ? "none" : `${tasks.length}, the longest of ${Math.max(...tasks)} ms`;

await measureInPage("diff-page.jsx", async ({ call, measureHeap }) => {
  // Code that has never run is slow, and stays in memory.
  await call("setDiff", { original: "a\nb", modified: "a\nc" });
  await call("openDiff", "M");
  await call("closeDiff");

  const table: Record<string, Record<string, string>> = {};
  for (const [name, status, before, after] of CASES) {
    await call("setDiff", { original: before.join("\n"), modified: after.join("\n") });
    // Taken once the page holds the new texts, so that they don't count as memory of the
    // comparison.
    const heapBefore = await measureHeap();
    const opening = await call<Opening>("openDiff", status);
    const scrolling = await call<Scrolling>("scrollDiff");
    const heapOpen = await measureHeap();
    await call("closeDiff");
    // The second heap is read while this object is built, after closeDiff. Both are shown as
    // growth over heapBefore: 40 MB before, 95 open and 42 closed give "55.0 MB, 2.0 MB".
    table[name] = {
      "shown after": `${opening.duration.toFixed(0)} ms`,
      "tasks over 50 ms, opening": describeTasks(opening.tasks),
      scrolling: `${describeTasks(scrolling.tasks)} (${scrolling.steps} steps)`,
      "memory open, closed": [heapOpen, await measureHeap()]
        .map((heap) => `${(heap - heapBefore).toFixed(1)} MB`)
        .join(", "),
    };
  }
  console.table(table);
});
