/*
 * Pins down how plugins are identified, toggled and searched.
 */
import { expect, test } from "vitest";
import { isPluginSelected, pluginMatchesQuery, togglePluginSelection } from "./plugin-selection.ts";

const review = {
  name: "review",
  description: "Reads a change",
  source: "github:Velquin/ABC",
  installed: false,
};
/**
 * Differs from `review` in name and in how the missing fields are written, and still has to count
 * as the same plugin.
 */
const renamed = { ...review, name: "another name", ref: "", repo_path: null };
const older = { ...review, ref: "v1" };

test("a plugin is known by where it comes from, and joins the selection at its end", () => {
  const both = togglePluginSelection(togglePluginSelection([], review), older);
  expect(both.map(({ ref }) => ref)).toEqual([undefined, "v1"]);
  expect(isPluginSelected(both, renamed)).toBe(true);
  // Takes out `review`, the first entry, though it was added under another name. Adding it again
  // puts it behind `older`.
  const rest = togglePluginSelection(both, renamed);
  expect(rest).toEqual([both[1]]);
  expect(togglePluginSelection(rest, review)).toEqual([both[1], both[0]]);
});

// " abc " matches the end of the source once trimmed and lowercased. "v1" fails, as only `older`
// has that ref.
test.each([
  ["", true],
  [" abc ", true],
  ["READS", true],
  ["v1", false],
])("the search %j finds the plugin: %j", (query, isFound) => {
  expect(pluginMatchesQuery(review, query)).toBe(isFound);
});
