import { HttpError } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { isTransientRequestError } from "./transient-error-retry.ts";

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
