import { runCrashCycles } from "./control/run-crash-cycles.ts";

const [cycles = "200", seed = String(Date.now() % 100_000)] = process.argv.slice(2);
console.log(`${cycles} cycles with the seed ${seed}`);
const started = performance.now();
const figures = await runCrashCycles(Number(cycles), Number(seed));
const seconds = Math.round((performance.now() - started) / 1000);
console.log(
  `${figures.received} events received before ${figures.cycles} kills, ${figures.stored} stored in ${figures.conversations} conversations, ${figures.projects} projects whose coordinators had started ${figures.members} more, ${figures.versions} versions of extensions: none lost, none twice, no gap (${seconds} s)`,
);
