/*
 * Pins down which failures are worth another attempt and which leave it open whether the server
 * acted. A numeric status decides alone; the kind of error and its cause count only without one,
 * so a 404 caused by a type error stays final.
 */
import { HttpError } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { isOutcomeUnknown, isTransientRequestError } from "./transient-error-retry.ts";

test.each([
  [new HttpError(503, null), true],
  [new HttpError(501, null), false],
  [new HttpError(404, null, { cause: new TypeError() }), false],
  [new TypeError("Failed to fetch"), true],
  [new Error("failed", { cause: new TypeError() }), true],
  [new DOMException("Request timeout after 10 ms", "TimeoutError"), true],
  [new Error("failed"), false],
  [{ status: "503" }, false],
  [null, false],
])("%o: %s", (error, isTransient) => {
  expect(isTransientRequestError(error)).toBe(isTransient);
});

// Both 500 and 502 are transient, but only 502 leaves the outcome open, as 500 is excluded by
// name. The 422 and the plain error are not transient to begin with.
test("only a server that has answered by itself has surely done nothing", () => {
  const lost = [new TypeError("Failed to fetch"), new HttpError(502, null)];
  const refused = [new HttpError(500, null), new HttpError(422, null), new Error("Not sent")];
  expect(lost.every(isOutcomeUnknown)).toBe(true);
  expect(refused.some(isOutcomeUnknown)).toBe(false);
});
