/**
 * Talks with an agent through networks that drop, delay, reorder, repeat and cut off what passes, and
 * counts the conversations in which something was lost or happened twice:
 * node --import tsx bench/hostile-network.ts [runs] [first seed]
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { createRequire } from "node:module";
import { availableParallelism } from "node:os";
import { dirname, join } from "node:path";
import { text } from "node:stream/consumers";

const TEST = "src/contexts/conversation-websocket/hostile-network/hostile-network.test.ts";
const VITEST = join(
  dirname(createRequire(import.meta.url).resolve("vitest/package.json")),
  "vitest.mjs",
);

const [runs = 1000, firstSeed = 1] = process.argv.slice(2).map(Number);
const lastSeed = firstSeed + runs - 1;
/** A page's state belongs to its process: conversations at the same time need one each. */
const share = Math.ceil(runs / availableParallelism());

async function runSeeds(from: number): Promise<string> {
  const to = Math.min(from + share - 1, lastSeed);
  const child = spawn(process.execPath, [VITEST, "run", TEST], {
    env: { ...process.env, VQ_SEEDS: `${from}-${to}`, NO_COLOR: "1" },
    stdio: ["ignore", "pipe", "pipe"],
  });
  const [output, errors, [code]] = await Promise.all([
    text(child.stdout),
    text(child.stderr),
    once(child, "exit"),
  ]);
  if (code !== 0 && !errors.includes("Seed ")) throw new Error(output + errors);
  return output + errors;
}

const starts = Array.from(
  { length: Math.ceil(runs / share) },
  (_, index) => firstSeed + index * share,
);
const start = Date.now();
const output = (await Promise.all(starts.map(runSeeds))).join("\n");

const harms: Record<string, number> = {};
for (const [line] of output.matchAll(/^\{"harms":.*$/gm)) {
  for (const [harm, times] of Object.entries<number>(JSON.parse(line).harms)) {
    harms[harm] = (harms[harm] ?? 0) + times;
  }
}
const failures = [...output.matchAll(/^\+ +"(Seed .*)",$/gm)].map(([, failure]) => failure);
console.log(`${runs} conversations in ${Math.round((Date.now() - start) / 1000)} s`);
console.log("harms:", harms);
console.log(`${failures.length} failures`);
for (const failure of failures) console.log(failure);
process.exitCode = failures.length > 0 ? 1 : 0;
