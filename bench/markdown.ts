/**
 * A long answer that streams in, shown by our Markdown renderer and by plain react-markdown:
 * node --import tsx bench/markdown.ts
 */
import { getMedian } from "./get-median.ts";
import { measureInPage } from "./measure-in-page.ts";

type Result = { updates: number[]; longTasks: number[]; rendersEach: number };

const ANSWER_LENGTH = 200_000;
const DELTA_LENGTH = 400;

const PART = `## What changed

The router read its address **twice**, once in \`useAddress\` and again in the effect, so that a slow
page showed the [home screen](https://example.com/home) for a moment. Now it is read *once*.

- the effect takes the address from the hook
- tests hand in any address they like

\`\`\`ts
${`export function readAddress(path: string): Address {
  const [, id = ""] = /^\\/conversations\\/([^/]+)/.exec(path) ?? []; // one place only
  return { id, isHome: id === "" };
}
`.repeat(4)}\`\`\`

| File | Before | After |
| --- | ---: | ---: |
${"| `router.ts` | 12.4 KB | 9.1 KB |\n".repeat(8)}
`;

const DIAGRAM = `\`\`\`mermaid
flowchart LR
  open[Page opens] --> read[Read the address] --> known{Is it known?}
  known -->|yes| show[Show it]
  known -->|no| home[Go home]
\`\`\`

`;

const parts = Array.from({ length: ANSWER_LENGTH / PART.length + 1 }, () => PART);
const answer = parts.toSpliced(10, 0, DIAGRAM).join("").slice(0, ANSWER_LENGTH);
const lengths = Array.from(
  { length: ANSWER_LENGTH / DELTA_LENGTH },
  (_, index) => (index + 1) * DELTA_LENGTH,
);

function describe(name: string, { updates, longTasks, rendersEach }: Result): void {
  const longest = longTasks.length > 0 ? `, the longest of ${Math.max(...longTasks)} ms` : "";
  console.log(
    `${name}: ${getMedian(updates).toFixed(1)} ms for an update, ${longTasks.length} tasks over 50 ms${longest}` +
      (updates.length > 2 ? `, each paragraph rendered ${rendersEach.toFixed(1)} times` : ""),
  );
}

await measureInPage("markdown-page.jsx", async ({ call }) => {
  const measure = (renderer: string, steps: number[]) =>
    call<Result>("showGrowingText", renderer, answer.slice(0, steps.at(-1)), steps);
  // Code that has never run is slow, and this is no page's first answer. It has no diagram yet.
  await measure("ours", lengths.slice(0, 5));
  describe("Ours, streaming", await measure("ours", lengths));
  // It reads the whole text with every update: the last ones tell enough.
  describe("react-markdown, its last 20 updates", await measure("plain", lengths.slice(-20)));
  describe("Ours, opened when complete", await measure("ours", []));
  describe("react-markdown, opened when complete", await measure("plain", []));
});
