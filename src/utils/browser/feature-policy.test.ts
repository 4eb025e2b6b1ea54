/*
 * Checks that the list of feature ids equals the catalog in config/features.json, order included,
 * and that a policy failing the strict schema hides the whole list.
 */
import { expect, test } from "vitest";
import catalog from "../../../config/features.json";
import { FEATURE_IDS, getDisabledFeatures } from "./feature-policy.ts";

test("the page knows the features that the launcher lets an operator hide", () => {
  expect(catalog.features.map(({ id }) => id)).toEqual(FEATURE_IDS);
});

// Undefined triggers the parameter's default, which is { version: 1 } as no global is set here;
// null does not, and fails the schema.
test.each<[policy: unknown, disabled: readonly string[]]>([
  [undefined, []],
  [{ version: 1 }, []],
  [{ version: 1, disabled: [] }, []],
  [{ version: 1, disabled: ["backends.add"] }, ["backends.add"]],
  // What was meant to hide something hides all, rather than nothing.
  [null, FEATURE_IDS],
  [[], FEATURE_IDS],
  [{ version: 2, disabled: [] }, FEATURE_IDS],
  [{ version: 1, enabled: [] }, FEATURE_IDS],
  [{ version: 1, disabled: "none" }, FEATURE_IDS],
  [{ version: 1, disabled: ["unknown"] }, FEATURE_IDS],
])("the policy %j hides %j", (policy, disabled) => {
  expect(getDisabledFeatures(policy)).toEqual(disabled);
});
