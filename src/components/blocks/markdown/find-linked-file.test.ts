/*
 * Checks that an address in a text leads to the expected workspace path, or to null.
 */
import { expect, test } from "vitest";
import { findLinkedFile } from "./find-linked-file.ts";

// "../../../../logo.png" stops at the root and gives "logo.png", while "..%2F" only turns into
// ".." after decoding and gives null.
test.each([
  ["src/cart.ts", "", "src/cart.ts"],
  ["./a%20b.md#usage", "docs", "docs/a b.md"],
  ["../logo.png?raw=true", "docs/100% new", "docs/logo.png"],
  ["../../../../logo.png", "docs", "logo.png"],
  ["/home/me/work/a.md", "docs", "/home/me/work/a.md"],
  ["..%2F..%2Fsecret", "docs", null],
  ["100%.md", "", null],
  ["https://example.com/a.md", "", null],
  ["//example.com/a.md", "", null],
  ["mailto:me@example.com", "", null],
  ["#usage", "docs", null],
])("%j in %j leads to %j", (address, folder, expected) => {
  expect(findLinkedFile(address, folder)).toBe(expected);
});
