/*
 * Compares the whole diagram text, line by line, for an event with a filter and for one without. A
 * stub stands in for the translator, so the expected labels don't depend on any language.
 */
import { expect, test } from "vitest";
import type { Automation, AutomationTrigger } from "#/types/automation.ts";
import { buildAutomationFlowDiagram } from "./build-automation-flow-diagram.ts";

/**
 * Gives the part of the key behind the last "$", then the values: the key for an event with the
 * source "shop" becomes "EVENT shop".
 */
const t = ((key: string, values: object) =>
  [key.split("$").at(-1), ...Object.values(values ?? {})].join(" ")) as never;

const build = (changes: Pick<Automation, "trigger"> & Partial<Automation>) =>
  buildAutomationFlowDiagram(
    { id: "", name: "", enabled: true, created_at: "", ...changes },
    t,
    "en",
  );

test("an event that has to pass a filter can be ignored", () => {
  const trigger: AutomationTrigger = {
    type: "event",
    source: 'the\n"shop"',
    on: ["a", "b"],
    filter: "x",
  };
  expect(build({ trigger, prompt: "Do it" })).toBe(`flowchart LR
  A(["EVENT the #quot;shop#quot; (a, b)"])
  A --> F{{"MATCHES_FILTER"}}
  F -.->|"NO"| X["IGNORED"]
  F --> W["RUN_PROMPT"]
  W --> R["RESULT"]`);
});

// "RUN_COMMAND " takes 12 characters, so 37 more make 49. The label is cut to 47 and the ellipsis,
// which leaves 35 of the x.
test("other triggers lead straight to the work", () => {
  const trigger: AutomationTrigger = { type: "event", source: "shop", on: ["*"] };
  // With "RUN_COMMAND " that is a letter too many.
  expect(build({ trigger, entrypoint: "x".repeat(37) })).toBe(`flowchart LR
  A(["EVENT shop"])
  A --> W["RUN_COMMAND ${"x".repeat(35)}…"]
  W --> R["RESULT"]`);
});
