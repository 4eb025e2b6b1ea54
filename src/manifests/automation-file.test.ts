/*
 * Checks that an automation written to a file object reads back as the fields an import takes, and
 * that a bad file is refused with its issues in a fixed order. The first test builds, passes
 * through JSON and parses; the second varies small pieces of one valid file.
 */
import { expect, test } from "vitest";
import type { Automation } from "#/types/automation.ts";
import {
  AutomationFileValidationError,
  buildAutomationFile,
  buildScriptAutomationFile,
  getAutomationFileName,
  parseAutomationFile,
  serializeAutomationFile,
} from "./automation-file.ts";

const automation: Automation = {
  id: "a1",
  name: " Nightly build & test! ",
  enabled: true,
  prompt: "Build it",
  created_at: "2026-01-01T00:00:00Z",
  trigger: { type: "event", source: "github", on: ["push"], filter: null, destination: null },
  repositories: [{ url: "acme/app" }],
  branch: "old",
  model: null,
  timeout: null,
  timezone: null,
  notification: null,
};

/**
 * The trip through JSON drops keys that are undefined, as writing and reading a real file would.
 */
const reread = (file: unknown) => parseAutomationFile(JSON.parse(JSON.stringify(file)));

test("what is exported can be imported, whatever the backend has left empty", () => {
  // The branch "old" is gone because the first repository entry has no ref, and the automation's
  // own branch counts only where there is no entry.
  expect(reread(buildAutomationFile(automation))).toEqual({
    name: automation.name,
    prompt: "Build it",
    enabled: true,
    trigger: { type: "event", source: "github", on: ["push"] },
    repository: "acme/app",
    model: null,
  });
  const script = { ...automation, prompt: "", entrypoint: "python3 main.py" };
  // The two bytes 31 and 139 are "H4s=" in base64. The empty prompt becomes null, which a script
  // automation needs to be accepted.
  expect(reread(buildScriptAutomationFile(script, new Uint8Array([31, 139])))).toMatchObject({
    prompt: null,
    script: { entrypoint: "python3 main.py", tarball_base64: "H4s=" },
  });
  expect(getAutomationFileName(automation)).toBe("nightly-build-test.automation.json");
  // A name without any Latin letter or digit leaves nothing for the file name, so the id stands
  // in.
  expect(getAutomationFileName({ ...automation, name: "…" })).toBe("a1.automation.json");
  expect(serializeAutomationFile(buildAutomationFile(automation))).toMatch(/^\{\n {2}"version": 1/);
});

const FILE = { version: 1, kind: "velquin-automation" };
const SPEC = {
  name: "A",
  prompt: "B",
  enabled: true,
  trigger: { type: "schedule", schedule: "0 9 * * *" },
};
const withTrigger = (trigger: unknown) => ({ ...FILE, spec: { ...SPEC, trigger } });

test.each([
  [[], ["file: expected a JSON object"]],
  [{ ...FILE, version: 2, spec: "" }, ["version: expected 1", "spec: expected an object"]],
  [
    { ...FILE, spec: { ...SPEC, script: { entrypoint: "x", tarball_base64: "?" } } },
    [
      "spec.script.tarball_base64: expected base64",
      "spec.prompt: must be omitted for a script automation",
    ],
  ],
  [
    withTrigger({ type: "event", source: "ci", on: [] }),
    [
      "spec.trigger.on: expected a string or a non-empty array of strings",
      "spec.trigger.on: required for an event trigger",
    ],
  ],
  [
    withTrigger({ type: "weekly" }),
    ['spec.trigger.type: expected one of "cron", "schedule", or "event"'],
  ],
  [
    withTrigger({ type: "cron", schedule: " " }),
    ["spec.trigger.schedule: required for a scheduled trigger"],
  ],
  [
    { ...FILE, spec: { ...SPEC, timeout: 1.5, plugins: null, model: "" } },
    [
      "spec.model: expected a non-empty string or null",
      "spec.timeout: expected a positive integer",
      "spec.plugins: expected an array of non-empty strings",
    ],
  ],
])("a file tells all that is wrong with it: %j", (file, issues) => {
  // The message joins the issues by line breaks, so their order in the table must be the order in
  // which the parser checks.
  expect(() => parseAutomationFile(file)).toThrow(new AutomationFileValidationError(issues));
});
