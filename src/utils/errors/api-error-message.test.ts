/*
 * Feeds errors of several shapes through the message readers and compares the one sentence that
 * comes out. The table covers errors that carry a server's answer, where the order of preference
 * between the body's fields decides. The last test covers errors without an answer, where the
 * error's own message or a connection text is used.
 */
import { HttpError } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  getApiErrorMessage,
  getRequestErrorMessage,
  retrieveHttpErrorMessage,
} from "./api-error-message.ts";
import { CORS_OR_NETWORK_ERROR_MESSAGE } from "./user-facing-error.ts";

/**
 * Has to equal the text that the code compares the detail with: only then does the exception move
 * ahead of the detail, while error still stays behind it.
 */
const generic = "Internal Server Error";
const name = { loc: ["body", "name"], msg: "is missing" };
/**
 * The 0 is a position, not a field. The last string of the location is port, and that is the name
 * put before the message.
 */
const port = { loc: ["body", "port", 0], msg: "is no number" };
const size = { field: "size", message: "is unknown" };

test.each([
  [{ message: "message", detail: "detail" }, "message"],
  [{ detail: "detail", exception: "exception" }, "detail"],
  [{ detail: generic, exception: "exception" }, "exception"],
  [{ detail: generic, error: "error" }, generic],
  [{ detail: [name, port] }, "name: is missing; port: is no number"],
  [{ detail: [name, { msg: "" }, "?"] }, "is missing"],
  [{ detail: [{ msg: "" }], error: "error" }, "error"],
  [{ detail: { message: "summary", errors: [size] } }, "is unknown"],
  [{ detail: { message: "summary", errors: [size, { message: "no" }] } }, "size: is unknown; no"],
  [{ detail: { message: "summary", errors: [] } }, "summary"],
  [{ errors: [size] }, "is unknown"],
  ["<html>Bad gateway</html>", "fallback"],
  [null, "fallback"],
])("a refusal with %j reads %j", (body, message) => {
  expect(getApiErrorMessage(new HttpError(500, body), "fallback")).toBe(message);
  // No fallback can be passed to this function: a body that tells nothing gives an empty text.
  const reported = message === "fallback" ? "" : message;
  expect(retrieveHttpErrorMessage(new HttpError(500, body))).toBe(reported);
});

test("without an answer the error speaks, and a lost connection in words that help", () => {
  expect(getApiErrorMessage(new Error("No such file"), "fallback")).toBe("No such file");
  expect(getApiErrorMessage(new Error(""), "fallback")).toBe("fallback");
  const lost = new TypeError("Failed to fetch");
  expect(getRequestErrorMessage(lost, "fallback")).toBe(CORS_OR_NETWORK_ERROR_MESSAGE);
  expect(retrieveHttpErrorMessage(lost)).toBe(CORS_OR_NETWORK_ERROR_MESSAGE);
  expect(getRequestErrorMessage(null, "fallback")).toBe("fallback");
  expect(retrieveHttpErrorMessage(undefined)).toBe("");
});
