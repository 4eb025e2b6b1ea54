/*
 * Gives the readers malformed answers and checks what survives: unreadable entries vanish,
 * unreadable fields go or get a substitute, unknown fields stay.
 */
import { expect, test } from "vitest";
import {
  readAutomationCapabilities,
  readAutomationPage,
  readAutomationRunPage,
} from "./read-automation.ts";

test("one odd automation costs neither the others nor itself", () => {
  const odd = { id: "odd", name: null, trigger: null, prompt: { a: 1 }, tags: "x", newer: [1] };
  const good = {
    id: "good",
    name: "Good",
    trigger: { type: "event", source: "github", on: ["push"] },
    prompt: null,
  };
  // Null, the text and `{}`, which has no id, are dropped. As "many" is no number, the total is
  // the count of what is left, 2.
  const page = readAutomationPage({ automations: [null, odd, good, "text", {}], total: "many" });
  expect(page).toEqual({
    automations: [{ id: "odd", name: "", trigger: { type: "cron" }, newer: [1] }, good],
    total: 2,
  });
  expect(() => readAutomationPage("<html>")).toThrow("can't be read");
});

test("a run keeps what can be read of it", () => {
  const run = { id: "run", status: "NEW", started_at: 5, current_phase: {}, cost: 0.1 };
  expect(readAutomationRunPage({ runs: [run, null] })).toEqual({
    runs: [{ id: "run", status: "NEW", cost: 0.1 }],
    total: 1,
  });
});

test("a backend that says little of itself can do little", () => {
  // "all" is no list, so it reads as no features at all.
  const capabilities = readAutomationCapabilities({ features: "all", triggers: { cron: [] } });
  expect(capabilities).toMatchObject({ features: [], eventSources: [], triggers: {} });
});
