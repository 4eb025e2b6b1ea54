/*
 * Checks how launch links are read and how the source of a plugin is labelled. The links come from
 * a small local helper or are written out by hand, and one test runs a link from the real path
 * builder back through the parser, so that both must agree on the encoding.
 */
import { expect, test } from "vitest";
import { buildPluginLaunchPath } from "#/utils/extensions/build-plugin-launch-path.ts";
import { getPluginSourceLabel } from "./get-plugin-source-label.ts";
import { parseLaunchLink } from "./parse-launch-link.ts";

const plugin = { source: "github:acme/tools" };
/**
 * The list travels as JSON in base64, and URLSearchParams escapes the signs that a query would
 * misread. btoa throws above U+00FF, so these lists keep to plain characters.
 */
const linkTo = (plugins: unknown, others = {}) =>
  `?${new URLSearchParams({ plugins: btoa(JSON.stringify(plugins)), ...others })}`;

// In the case with the emoji the tag goes first, which leaves 499 letters, two code units and a
// "b". The cut at 500 would keep half of the emoji, so that half is dropped and 499 letters
// remain.
test.each<[search: string, link: unknown]>([
  [linkTo([{ source: "github:acme/tools", other: 1 }]), { plugins: [plugin], message: "" }],
  [
    linkTo([{ ...plugin, ref: "v1", parameters: { level: 3 } }, plugin], {
      plugin_source: "ignored",
      message: "Hello",
    }),
    { plugins: [{ ...plugin, ref: "v1", parameters: { level: 3 } }, plugin], message: "Hello" },
  ],
  [
    "?plugins=&plugin_source=github:acme/tools&plugin_ref=",
    { plugins: [{ ...plugin, ref: "" }], message: "" },
  ],
  [
    "?message=Fix+%3Cb%3Ethe%3C/b%3E+tests&mode=automation",
    { plugins: [], message: "Fix the tests" },
  ],
  [`?message=%3Ca%3E${"a".repeat(499)}%F0%9F%98%80b`, { plugins: [], message: "a".repeat(499) }],
  ["", "no_plugins"],
  ["?message=%3C%3E", "no_plugins"],
  [linkTo([], { message: "Hello" }), "no_plugins"],
  ["?plugins=***&plugin_source=github:acme/tools", "invalid_format"],
  [`?plugins=${btoa("[")}`, "invalid_format"],
  [linkTo(plugin), "invalid_format"],
  [linkTo([plugin, null]), "invalid_format"],
  [linkTo([plugin, { ref: "v1" }]), "invalid_format"],
  [
    linkTo([{ ...plugin, ref: null, parameters: [1] }]),
    { plugins: [{ ...plugin, parameters: [1] }], message: "" },
  ],
  [linkTo([{ ...plugin, ref: 5 }]), "invalid_format"],
  [linkTo([{ ...plugin, repo_path: { toString: "x" } }]), "invalid_format"],
])("%s", (search, link) => {
  expect(parseLaunchLink(search)).toEqual(link);
});

// The source and the path hold characters beyond Latin-1, which btoa alone could not encode.
test("a link to a plugin brings every character of its address", () => {
  const named = { source: "https://git.example/é/工具 😀+/a.git", ref: "v1", repo_path: "ÿ\u0100" };
  const { search } = new URL(buildPluginLaunchPath([named]), "http://page");
  expect(parseLaunchLink(search)).toEqual({ plugins: [named], message: "" });
});

// Where the label is undefined, the default below takes the source itself: such an address must
// come back whole.
test.each([
  ["github:acme/tools", "acme/tools"],
  ["https://github.com/acme/tools.git", "acme/tools"],
  ["HTTP://GitHub.com/acme/tools", "acme/tools"],
  ["https://github.com/", undefined],
  ["https://github.com.evil.example/known/plugin", undefined],
  ["https://evil.example/github.com/known/plugin", undefined],
  ["https://github.com@evil.example/known/plugin", undefined],
  ["https://evil.example/?https://github.com/known/plugin", undefined],
  ["evil.example\nhttps://github.com/known/plugin", undefined],
])("the plugin of %j is one of %s", (source, label = source) => {
  expect(getPluginSourceLabel(source)).toBe(label);
});
