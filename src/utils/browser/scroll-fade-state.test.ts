import { expect, test } from "vitest";
import { getHorizontalScrollFadeState } from "./scroll-fade-state.ts";

test.each([
  ["content that fits", { scrollLeft: 0, scrollWidth: 101 }, { left: false, right: false }],
  ["at the start", { scrollLeft: 0.5, scrollWidth: 300 }, { left: false, right: true }],
  ["in between", { scrollLeft: 50, scrollWidth: 300 }, { left: true, right: true }],
  ["at the end", { scrollLeft: 199.5, scrollWidth: 300 }, { left: true, right: false }],
])("%s", (_name, scroller, expected) => {
  const element = { clientWidth: 100, ...scroller } as Element;
  expect(getHorizontalScrollFadeState(element, false)).toEqual(expected);
});

test("where text runs to the left, more comes at the left", () => {
  const atStart = { clientWidth: 100, scrollLeft: 0, scrollWidth: 300 } as Element;
  expect(getHorizontalScrollFadeState(atStart, true)).toEqual({ left: true, right: false });
  const atEnd = { ...atStart, scrollLeft: -200 } as Element;
  expect(getHorizontalScrollFadeState(atEnd, true)).toEqual({ left: false, right: true });
});
