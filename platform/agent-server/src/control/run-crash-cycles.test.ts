/*
 * Runs three kill cycles with seed 1, and first makes sure that any events were received, as zero
 * would prove nothing.
 */
import { expect, test } from "vitest";
import { runCrashCycles } from "./run-crash-cycles.ts";

test("a server that is killed while it writes loses nothing that a client has seen", async () => {
  const { received, stored } = await runCrashCycles(3, 1);
  expect(received).toBeGreaterThan(0);
  expect(stored).toBeGreaterThanOrEqual(received);
}, 120_000);
