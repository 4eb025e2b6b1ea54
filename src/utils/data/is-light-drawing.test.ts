// @vitest-environment jsdom
import { expect, test } from "vitest";
import { isLightDrawing } from "./is-light-drawing.ts";

const draw = (content: string) => `<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`;
/** Each group shows the one before ten times. */
const multiply = (show: (name: string) => string) =>
  Array.from(
    { length: 9 },
    (_, index) => `<g id="a${index + 1}">${show(`a${index}`).repeat(10)}</g>`,
  );

// Each of the 2000 dots weighs 55 for its `use` and 59 for the path it shows, about 228,000 in
// all, far below the limit of 5,000,000. Nested groups grow about tenfold with each level, and the
// group that shows itself is walked again and again until its weight passes the limit.
test.each([
  ["a chart", true, `<path id="dot" d="M0 0h1"/>${'<use href="#dot" x="1"/>'.repeat(2000)}`],
  ["a shade", true, '<style>.a{fill:url(#b)}</style><linearGradient id="b"/><g fill="#fff"/>'],
  ["groups of groups", false, multiply((name) => `<use href="#${name}"/>`).join("")],
  ["patterns of patterns", false, multiply((name) => `<g fill="url('#${name}')"/>`).join("")],
  ["itself", false, '<g id="a"><use href="#a"/></g>'],
  ["a hidden name", false, '<g id="a"/><use href="#%61"/>'],
  ["another drawing", false, '<image href="data:image/svg+xml,"/>'],
])("a drawing of %s can be shown: %s", (_name, isLight, content) => {
  expect(isLightDrawing(draw(content))).toBe(isLight);
});
