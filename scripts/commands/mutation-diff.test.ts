/*
 * Pins which paths count as production sources: backslashes are accepted, src/devtools passes, and
 * tests, mocks, fixtures, declarations, stylesheets and files outside src are refused.
 */
import { expect, test } from "vitest";
import { isProductionSource } from "./mutation-diff.ts";

test.each([
  ["src/utils/cn.ts", true],
  ["src\\ui\\button.tsx", true],
  ["src/devtools/panel.tsx", true],
  ["src/utils/cn.test.ts", false],
  ["src/mocks/deep/handler.ts", false],
  ["src/api/__fixtures__/answer.ts", false],
  ["src/types/shim.d.ts", false],
  ["src/styles/page.css", false],
  ["scripts/start.ts", false],
])("%s can be mutated: %s", (path, expected) => {
  expect(isProductionSource(path)).toBe(expected);
});
