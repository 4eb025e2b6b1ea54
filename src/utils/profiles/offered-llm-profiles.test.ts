/*
 * Checks which profiles are offered for a running conversation, and which of them count as added
 * to it already.
 */
import { expect, test } from "vitest";
import {
  isAlreadyAdded,
  mergeOfferedLlmProfiles,
  toConversationModels,
} from "./offered-llm-profiles.ts";

const profile = (name: string, model: string) => ({
  name,
  model,
  base_url: null,
  api_key_set: true,
});

test("the conversation's server adds only models that the user's profiles lack", () => {
  // Both run the same model, yet both stay: duplicates are dropped only from the server's list.
  const own = [profile("work", "a/b"), profile("home", "A/B")];
  const offered = mergeOfferedLlmProfiles(own, [profile("same", " A/b "), profile("new", "c")]);
  expect(offered.map(({ name, isConversationOnly }) => [name, isConversationOnly])).toEqual([
    ["work", false],
    ["home", false],
    ["new", true],
  ]);
  const current = toConversationModels([{ name: "work" }, { model: "C" }]);
  // "work" matches by name and "new" because only the conversation's server has it; "home" matches
  // neither way.
  expect(offered.map((one) => isAlreadyAdded(current, one))).toEqual([true, false, true]);
  expect(isAlreadyAdded(current, { name: "other", model: "c" })).toBe(true);
  // Two missing models are no match.
  expect(isAlreadyAdded(toConversationModels([{ model: "" }]), { name: "x", model: "" })).toBe(
    false,
  );
});
