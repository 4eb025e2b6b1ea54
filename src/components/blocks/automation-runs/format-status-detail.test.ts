/*
 * Checks how text and tags are joined, trimmed or left out, the fall back to JSON, and null for no
 * detail.
 */
import { expect, test } from "vitest";
import { formatStatusDetail } from "./format-status-detail.ts";

test.each([
  [{ detail: " boom ", code: 7, phase: "" }, "boom (7)"],
  [
    { formatted_detail: "Refused", detail: "x", phase: "start", code: 401 },
    "Refused (start · 401)",
  ],
  [{ kind: "network" }, "network"],
  [{ attempts: [1] }, '{"attempts":[1]}'],
  [null, null],
])("%j", (detail, text) => {
  expect(formatStatusDetail(detail)).toBe(text);
});
