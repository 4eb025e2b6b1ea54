/*
 * Compares printed text with what is left of it. Without an escape character before it, "[31m]" is
 * ordinary text and stays.
 */
import { expect, test } from "vitest";
import { stripAnsi } from "./strip-ansi.ts";

test.each([
  ["\u001b[1;31mred\u001b[0m [31m]", "red [31m]"],
  ["\u001b[38:5:9mred\u001b(B\u001b[m", "red"],
  ["\u001b[2K\u001b[1Gdone\u001b[?25h", "done"],
  ["\u001b]0;title\u0007a \u001b]8;;https://a.example\u001b\\link\u001b]8;;\u001b\\", "a link"],
  ["\u001b7kept\u001b8\u001b=", "kept"],
])("%j reads %j", (text, stripped) => expect(stripAnsi(text)).toBe(stripped));
