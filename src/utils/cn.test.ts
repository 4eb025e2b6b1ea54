/*
 * Checks cn in two ways: against written examples, and against tailwind-merge set up with the
 * theme's own classes. For the second, it collects class names from the strings in the sources,
 * joins them in pairs and expects both functions to give the same result. A new theme class may
 * therefore have to be added to the table here as well.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { extendTailwindMerge } from "tailwind-merge";
import { expect, it } from "vitest";
import { cn } from "./cn.ts";

// The title rows show that "text-" covers two kinds: text-title is a size and replaces text-sm,
// but leaves the colour text-contrast alone.
it.each([
  [["rounded-lg px-2", "rounded-pill"], "px-2 rounded-pill"],
  [
    ["px-2 tracking-tighter", "px-code-inline-x tracking-heading"],
    "px-code-inline-x tracking-heading",
  ],
  [["text-sm text-contrast", "text-title"], "text-contrast text-title"],
  [["text-title", "text-muted"], "text-title text-muted"],
  [["transition-colors", "transition-control-shell"], "transition-control-shell"],
  [["transition-control-shell", "transition-none"], "transition-none"],
  [["max-h-96", "dialog-scroll-height"], "dialog-scroll-height"],
  [
    ["animate-spin shadow-md", "animate-chat-status-pulse shadow-badge-inset"],
    "animate-chat-status-pulse shadow-badge-inset",
  ],
  [["border border-control", "border-danger"], "border border-danger"],
  [
    ["bg-tertiary", null, false, { "hover:bg-tertiary": true, flex: false }],
    "bg-tertiary hover:bg-tertiary",
  ],
])("joins %j", (inputs, joined) => {
  expect(cn(inputs)).toBe(joined);
});

/** The library's table of all classes, with those that styles/theme.css adds. */
const mergeAnyClasses = extendTailwindMerge({
  extend: {
    theme: {
      spacing: ["code-inline-x", "code-inline-y", "code-block"],
      radius: ["pill", "composer", "file-action", "facet-control", "sparkline-bar"],
      text: ["4xs", "xs-plus", "sm-plus", "title"],
      tracking: ["metadata", "label", "title", "heading", "auth-code", "device-code"],
      animate: ["chat-status-pulse"],
      shadow: ["badge-inset", "reorder-before", "reorder-after"],
    },
    classGroups: {
      transition: [
        "transition-control-shell",
        "transition-control-transform",
        "transition-context-ring",
        "transition-panel-width",
        "transition-sidebar-width",
      ],
      "max-h": ["dialog-scroll-height"],
    },
  },
});

/** Every class in the page's sources, but only one of those that differ by a number. */
function listUsedClasses(): string[] {
  const root = resolve(import.meta.dirname, "..");
  const classes = new Map<string, string>();
  for (const file of readdirSync(root, { encoding: "utf8", recursive: true })) {
    // Passes over tests and files whose names end in "cn" or "declaration".
    if (!/(?<!\.test|cn|declaration)\.tsx?$/.test(file)) continue;
    for (const [text] of readFileSync(join(root, file), "utf8").matchAll(/(["'`])[^"'`]*\1/g)) {
      for (const variants of text.slice(1, -1).split(/\s+/)) {
        // Removes leading variants, so "hover:bg-tertiary" counts as "bg-tertiary".
        const name = variants.replace(/^(?:[\w-]+:)+/, "");
        // A class written twice is merged into one only if the library knows it; an ordinary word
        // stays doubled and drops out.
        const isClass = mergeAnyClasses(`${name} ${name}`) === name;
        // Digits become 0 in the key, so px-2 and px-4 share "px-0" and the last one found
        // remains. This keeps the number of pairs down.
        if (name && isClass) classes.set(name.replace(/\d[\d.]*/g, "0"), name);
      }
    }
  }
  return [...classes.values()];
}

it("merges all classes that the page uses as the library's table would", () => {
  const classes = listUsedClasses();
  // With an empty list, the comparison below would pass without testing anything.
  expect(classes.length).toBeGreaterThan(300);
  // Pairs come in both orders, as the later class wins. More than 300 classes make over 90,000
  // pairs.
  const pairs = classes.flatMap((first) => classes.map((second) => `${first} ${second}`));
  expect(pairs.filter((pair) => cn(pair) !== mergeAnyClasses(pair))).toEqual([]);
});
