import { expect, test } from "vitest";
import { fitTabs } from "./fit-tabs.ts";

// Only the selected tab shows its label.
const measure = (selected: string) =>
  ["files", "commits", "terminal", "usage"].map((tab) => ({
    tab,
    width: tab === selected ? 90 : 30,
  }));

test.each([
  ["files", 200, ["files", "commits", "terminal", "usage"]],
  ["files", 203.4, ["files", "commits", "terminal", "usage"]],
  ["files", 199, ["files", "commits", "terminal"]],
  ["usage", 199, ["files", "commits", "usage"]],
  ["usage", 130, ["files", "usage"]],
  ["usage", 100, ["usage"]],
  ["usage", 90, []],
  // One that is no tab of the bar takes no place.
  ["project", 110, ["files", "commits", "terminal"]],
])("with %s selected, %d pixels hold %j", (selected, room, shown) => {
  expect(fitTabs(measure(selected), { selected, room, gap: 5 })).toEqual(shown);
});
