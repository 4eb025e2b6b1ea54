/*
 * Feeds answers of a backend through the reading and the sorting of errors, and checks which reach
 * a field and which stay with the form.
 */
import { expect, test } from "vitest";
import { readServiceErrors, toSetupErrors } from "./setup-errors.ts";

/**
 * `trigger` has no key "cron", so that step of a `loc` is left out and "trigger.schedule" remains.
 */
const draft = { trigger: { type: "cron", schedule: "" }, repos: [{ url: "a" }, { url: "b" }] };
/**
 * Only the first repository is listed: an error at "repos[1].url" finds its field through
 * "repos[0].url".
 */
const fieldsByPath = new Map([
  ["trigger.schedule", ["schedule"]],
  ["repos[0].url", ["repository"]],
]);

test.each([
  [{ errors: [{ field: "trigger.schedule", message: "Never" }] }, { schedule: "Never" }, []],
  [
    { detail: [{ loc: ["body", "trigger", "cron", "schedule"], msg: "No" }] },
    { schedule: "No" },
    [],
  ],
  [
    { detail: [{ loc: ["body", "repos", 1, "url"], msg: "Unknown" }] },
    { repository: "Unknown" },
    [],
  ],
  [
    {
      errors: [
        { field: "timeout", message: "Long" },
        { field: null, message: "Off" },
      ],
    },
    {},
    ["Long", "Off"],
  ],
  [{ detail: "Busy" }, {}, ["Busy"]],
  ["<html>", {}, []],
])("%j is told where it belongs", (body, fieldErrors, formErrors) => {
  const errors = toSetupErrors(readServiceErrors(body, draft), fieldsByPath);
  expect(errors).toEqual({ fieldErrors, formErrors });
});
