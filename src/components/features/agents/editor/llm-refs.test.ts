/*
 * Checks how lists of LLM profile names are ordered, resolved to a default, freed of deleted names
 * and compared.
 */
import { expect, test } from "vitest";
import {
  initialAvailableLlmRefs,
  orderLlmRefs,
  resolveDefaultLlmRef,
  sameLlmRefs,
  withDefaultLlmRef,
} from "./llm-refs.ts";

const names = ["a", "b", "c"];

test("names stand in the order of the LLM profiles, and unknown ones behind them", () => {
  // The second "c" and the empty name drop out, but "gone" stays: ordering alone doesn't remove
  // unknown names.
  expect(orderLlmRefs(["gone", "c", "", "a", "c"], names)).toEqual(["a", "c", "gone"]);
});

// For ["c", "b"] with "a" preferred the answer is "b", because the refs are put in the order of
// `names` before the first is taken. An empty list gives back the preferred name.
test.each([
  ["all" as const, "b", "b"],
  ["all" as const, "gone", "a"],
  [["c", "b"], "c", "c"],
  [["c", "b"], "a", "b"],
  [[], "a", "a"],
  [[], "", ""],
])("of %j, conversations that would start with %j start with %j", (refs, preferred, resolved) => {
  expect(resolveDefaultLlmRef(refs, preferred, names)).toBe(resolved);
});

test("the default is always available", () => {
  expect(withDefaultLlmRef("all", "a", names)).toBe("all");
  expect(withDefaultLlmRef(["c"], "a", names)).toEqual(["a", "c"]);
});

test("an editor forgets deleted LLM profiles, but only when it knows that they are", () => {
  const profile = {
    agent_kind: "velquin" as const,
    available_llm_profile_refs: ["gone", "b"],
  };
  expect(initialAvailableLlmRefs(profile, "a", names)).toEqual(["a", "b"]);
  // Without the names, "gone" can't be told from an existing profile and stays, and "a" goes to
  // the end for want of an order.
  expect(initialAvailableLlmRefs(profile, "a", undefined)).toEqual(["gone", "b", "a"]);
  expect(initialAvailableLlmRefs({ agent_kind: "acp" }, "", names)).toEqual([]);
  expect(initialAvailableLlmRefs(null, "a", names)).toEqual(["a"]);
});

test("two choices are the same only in the same order", () => {
  expect(sameLlmRefs("all", "all")).toBe(true);
  expect(sameLlmRefs(["a"], ["a"])).toBe(true);
  expect(sameLlmRefs("all", ["a"])).toBe(false);
  expect(sameLlmRefs(["a", "b"], ["b", "a"])).toBe(false);
});
