/*
 * Checks at which sides content counts as hidden, for both text directions. The direction is
 * passed in, since reading it from the computed style would need a real element.
 */
import { expect, test } from "vitest";
import { getHorizontalScrollFadeState } from "./scroll-fade-state.ts";

// With 100 visible, a width of 101 hides 1 pixel, which is within the tolerance. Of 300, 200 are
// hidden, so 199.5 lies past 199 and counts as the end.
test.each([
  ["content that fits", { scrollLeft: 0, scrollWidth: 101 }, { left: false, right: false }],
  ["at the start", { scrollLeft: 0.5, scrollWidth: 300 }, { left: false, right: true }],
  ["in between", { scrollLeft: 50, scrollWidth: 300 }, { left: true, right: true }],
  ["at the end", { scrollLeft: 199.5, scrollWidth: 300 }, { left: true, right: false }],
])("%s", (_name, scroller, expected) => {
  const element = { clientWidth: 100, ...scroller } as Element;
  expect(getHorizontalScrollFadeState(element, false)).toEqual(expected);
});

// Here -200 becomes 200, the far end, and mirroring puts the hidden start at the right.
test.each([
  ["begins at the right", { scrollLeft: 0 }, { left: true, right: false }],
  ["ends at the left", { scrollLeft: -200 }, { left: false, right: true }],
])("text that runs to the left %s", (_name, scroller, expected) => {
  const element = { clientWidth: 100, scrollWidth: 300, ...scroller } as Element;
  expect(getHorizontalScrollFadeState(element, true)).toEqual(expected);
});
