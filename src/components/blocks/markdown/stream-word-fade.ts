import type { Element, ElementContent, Nodes, Root } from "hast";
import { REVEAL_WINDOW_MS, type StreamRevealClock } from "./stream-reveal-clock.ts";

const UNTOUCHED_ELEMENTS = new Set(["pre", "code", "svg", "math", "script", "style"]);

function createWord(word: string, age: number): Element {
  const properties: Element["properties"] = { dataStreamWord: "" };
  if (age < REVEAL_WINDOW_MS) {
    properties.className = ["stream-word-fade"];
    // The fade began when the word arrived: drawing the word again must not start it anew.
    properties.style = `animation-delay:${-Math.round(age)}ms`;
  }
  return {
    type: "element",
    tagName: "span",
    properties,
    children: [{ type: "text", value: word }],
  };
}

/** Lets the words that have just arrived fade in. `source` is the Markdown text of the tree. */
export function streamWordFadePlugin({
  clock,
  blockStart,
  source,
  now = performance.now(),
}: {
  clock: StreamRevealClock;
  blockStart: number;
  source: string;
  now?: number;
}): (tree: Root) => void {
  let offset = 0;

  function splitWords(text: string): Element {
    // The tree doesn't tell where in the source a text stands; but it stands there as it is, unless
    // it holds escaped characters, and after the text before it.
    const found = source.indexOf(text.trim(), offset);
    if (found >= 0) offset = found - (text.length - text.trimStart().length);
    const children = (text.match(/\s+|\S+/g) ?? []).map((run): ElementContent => {
      const arrivedAt = clock.revealedAt(blockStart + offset);
      offset += run.length;
      if (!run.trim()) return { type: "text", value: run };
      return createWord(run, arrivedAt === undefined ? Infinity : now - arrivedAt);
    });
    // Screen readers take notice of each element that comes or goes, and where these are many they drop
    // what they should read. They get the text once its block is complete.
    return { type: "element", tagName: "span", properties: { ariaHidden: "true" }, children };
  }

  function visit(node: Nodes): void {
    if (!("children" in node)) return;
    node.children = node.children.flatMap((child) => {
      if (child.type === "text") return child.value.trim() ? splitWords(child.value) : child;
      if (child.type === "element" && !UNTOUCHED_ELEMENTS.has(child.tagName)) visit(child);
      return child;
    }) as ElementContent[];
  }
  return visit;
}
