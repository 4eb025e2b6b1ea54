/*
 * Runs a short form of the benchmark, 20 steps with Google's models alone, and expects no faults.
 */
import { expect, it } from "vitest";
import { takeManySteps } from "./take-many-steps.ts";

it("works through a summary and a change of the model, for what it costs", async () => {
  const { faults } = await takeManySteps({
    steps: 20,
    models: ["gemini/gemini-3.1-pro-preview", "gemini/gemini-3-flash-preview"],
  });
  expect(faults).toEqual([]);
});
