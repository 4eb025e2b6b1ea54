/*
 * Runs four cycles with seed 3; a broken promise shows as a throw.
 */
import { expect, test } from "vitest";
import { runCrashCycles } from "./run-crash-cycles.ts";

test("no run is lost or done twice when its servers are killed", async () => {
  expect(await runCrashCycles(4, 3)).toMatchObject({ runs: expect.any(Number) });
}, 180_000);
