/*
 * Checks resolveFeaturePolicy from raw text to result: which values mean no policy, which give a
 * list, and which message each faulty one raises. Every call passes its own environment object, so
 * the variables of the process play no part. The known IDs come from the real catalog, so a new ID
 * there changes the message expected for unknown ones.
 */
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { resolveFeaturePolicy } from "./feature-policy.ts";

const source = "AGENT_TAVREL_FEATURES";

test.each([
  ["", null],
  ["  ", null],
  ['{"version":1}', []],
  ['{"version":1,"disabled":["backends.add","backends.add"]}', ["backends.add"]],
])("the policy %j disables %j", (text, disabled) => {
  // An empty list is truthy and becomes a policy that disables nothing; only null stays null.
  expect(resolveFeaturePolicy({ [source]: text })).toEqual(disabled && { version: 1, disabled });
});

test.each([
  ["{", `Invalid feature policy JSON in ${source}: `],
  ["[]", `Feature policy in ${source} must be a JSON object.`],
  [
    '{"version":"1","disable":[]}',
    `Unsupported feature policy version in ${source}: "1" (expected 1).`,
  ],
  [
    '{"version":1,"disable":[]}',
    `Unknown feature policy keys in ${source}: disable. Expected "version" and "disabled".`,
  ],
  [
    '{"version":1,"disabled":null}',
    `Feature policy "disabled" in ${source} must be an array of feature IDs.`,
  ],
  [
    '{"version":1,"disabled":["a","backends.add","b"]}',
    `Unknown feature IDs in ${source}: a, b. Known IDs: backends.add.`,
  ],
])("the faulty policy %s never opens the instance", (text, message) => {
  // Given a string, toThrow looks for a part of the message, so the first row can leave out the
  // parser's own words.
  expect(() => resolveFeaturePolicy({ [source]: text })).toThrow(message);
});

test("a policy file may begin with a byte-order mark; a missing one is an error", async () => {
  const directory = await mkdtemp(join(tmpdir(), "tavrel-policy-"));
  const file = join(directory, "policy.json");
  // Reads the file anew at each call, and the spaces around the path have to be trimmed.
  const resolve = () => resolveFeaturePolicy({ AGENT_TAVREL_FEATURES_FILE: ` ${file} ` });
  expect(resolve).toThrow(`Cannot read feature policy file ${file}: `);
  await writeFile(file, '\uFEFF{"version":1,"disabled":["backends.add"]}');
  expect(resolve()?.disabled).toEqual(["backends.add"]);
  await rm(directory, { recursive: true });
});
