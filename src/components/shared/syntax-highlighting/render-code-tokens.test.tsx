/*
 * Checks which style wins when a token has several classes.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { renderCodeTokens } from "./render-code-tokens.tsx";

test("the innermost token decides, unless a rule is for several together", () => {
  // Here b stands before a, so that the first expectation shows that the order of the classes
  // decides, not that of the rules.
  const stylesheet = { b: { color: "b" }, a: { color: "a" }, "a.c": { color: "ac" } };
  const draw = (...className: string[]) => {
    const rows = [{ type: "element" as const, properties: { className }, children: [] }];
    return renderToStaticMarkup(renderCodeTokens({ rows, stylesheet, useInlineStyles: true }));
  };
  expect(draw("token", "a", "b")).toBe('<span style="color:b"></span>');
  expect(draw("token", "a", "c", "b")).toBe('<span style="color:ac"></span>');
});
