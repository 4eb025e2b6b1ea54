/*
 * Checks that phases stay within their order and how the step is read from the address. A start of
 * -2 gives the first phase and 7 the last. "2x" gives 2, as parsing stops at the x, while "4" lies
 * above the highest step, 3, and gives null.
 */
import { expect, test } from "vitest";
import {
  getInitialPhase,
  movePhase,
  PHASE_ORDER_WITH_BACKEND,
  PHASE_ORDER_WITHOUT_BACKEND,
} from "./onboarding-phases.ts";
import { getOnboardingPreviewStep } from "./onboarding-preview.ts";

test("users move from phase to phase, and not past the ends", () => {
  expect([-2, 0, 2, 7].map(getInitialPhase)).toEqual(["backend", "backend", "setup", "hello"]);
  expect(movePhase(PHASE_ORDER_WITH_BACKEND, "agent", -1)).toBe("backend");
  expect(movePhase(PHASE_ORDER_WITHOUT_BACKEND, "agent", -1)).toBe("agent");
  expect(movePhase(PHASE_ORDER_WITHOUT_BACKEND, "hello", 1)).toBe("hello");
  // The backend has answered between the press and its handling.
  expect(movePhase(PHASE_ORDER_WITHOUT_BACKEND, "backend", 1)).toBe("setup");
});

test.each([
  ["0", 0],
  ["2x", 2],
  ["4", null],
  ["-1", null],
  ["agent", null],
])("the address asks for the step %j", (text, step) => {
  expect(getOnboardingPreviewStep(`?previewOnboardingStep=${text}`)).toBe(step);
});
