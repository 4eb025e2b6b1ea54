/*
 * Checks how an error and its causes become one sentence: a network phrase at any depth that is
 * read wins over a timeout phrase, and without either the outermost filled message is returned as
 * it is.
 */
import { expect, test } from "vitest";
import {
  BACKEND_REQUEST_TIMEOUT_MESSAGE as TIMEOUT,
  CORS_OR_NETWORK_ERROR_MESSAGE as NETWORK,
  getUserFacingConnectionErrorMessage,
} from "./user-facing-error.ts";

const looped = new Error("first");
// Each error is the other's cause, so the walk has to stop when it meets the first one again.
looped.cause = new Error("second", { cause: looped });

/** A chain of causes, the outermost first. */
const chain = (...messages: string[]) =>
  messages.reduceRight<unknown>((cause, message) => new Error(message, { cause }), undefined);

// Of the chain of five only four messages are read: the network phrase in the fifth goes unseen,
// and the result is 1.
test.each([
  [new TypeError("Failed to fetch"), NETWORK],
  [chain("Request failed", "NETWORK Error"), NETWORK],
  [chain("Request timeout after 5000 ms", "failed to fetch"), NETWORK],
  ["The request was Blocked: no CORS header", NETWORK],
  [chain("Request timeout after 5000 ms"), TIMEOUT],
  [chain("1", "2", "3", "4", "failed to fetch"), "1"],
  [new Error("", { cause: "Logged out" }), "Logged out"],
  [{ message: "Invalid API key" }, "Invalid API key"],
  [looped, "first"],
  [NETWORK, NETWORK],
  [TIMEOUT, TIMEOUT],
  [new Error(""), null],
  [404, null],
  [null, null],
])("%o", (error, message) => {
  expect(getUserFacingConnectionErrorMessage(error)).toBe(message);
});
