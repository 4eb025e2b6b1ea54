/*
 * Runs crash cycles and prints their seed first, so that it can be passed again.
 */
import { runCrashCycles } from "./runs/run-crash-cycles.ts";

const [cycles = "200", seed = String(Date.now() % 100_000)] = process.argv.slice(2);
console.log(`${cycles} cycles with the seed ${seed}`);
console.log(JSON.stringify(await runCrashCycles(Number(cycles), Number(seed))));
