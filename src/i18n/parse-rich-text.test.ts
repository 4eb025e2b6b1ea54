/*
 * Checks that spans are split before placeholders are filled, so that a value can hold tags,
 * braces or `$&` and still come out as plain text.
 */
import { expect, it } from "vitest";
import { parseRichText, type RichTextPart, type TextValues } from "./parse-rich-text.ts";

// Spans can nest. A tag that is not in the list, such as `<name>`, stays text, and 0 counts as a
// value.
it.each<[string, TextValues, RichTextPart[]]>([
  [
    "Running <cmd>{{command}}</cmd> in <path>{{ path }}</path>",
    { command: "cat <file> </cmd> $& {{path}}", path: "<path>src</path>" },
    [
      "Running ",
      { tag: "cmd", parts: ["cat <file> </cmd> $& {{path}}"] },
      " in ",
      { tag: "path", parts: ["<path>src</path>"] },
    ],
  ],
  [
    "Say <example><cmd>Go</cmd>.</example>",
    {},
    ["Say ", { tag: "example", parts: [{ tag: "cmd", parts: ["Go"] }, "."] }],
  ],
  [
    "Run /model <name> to switch {{count}} {{other}}",
    { count: 0 },
    ["Run /model <name> to switch 0 {{other}}"],
  ],
])("parses %j", (text, values, parts) => {
  expect(parseRichText(text, ["cmd", "path", "example"], values)).toEqual(parts);
});
