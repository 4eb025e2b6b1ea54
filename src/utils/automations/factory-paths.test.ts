/*
 * Checks that a factory in the path wins over the query, and that an empty parameter counts as
 * none.
 */
import { expect, it } from "vitest";
import { readFactoryContext } from "./factory-paths.ts";

it.each([
  ["/factories/a%2Fb/worklogs", "?factory=other", "a/b"],
  ["/factories/%", "", "%"],
  ["/factories", "?factory=a%20b", "a b"],
  ["/automations", "?factory=", null],
])("%s%s is in the factory %j", (path, search, factoryId) => {
  expect(readFactoryContext(path, search)).toBe(factoryId);
});
