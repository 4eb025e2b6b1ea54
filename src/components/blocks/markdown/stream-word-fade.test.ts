/*
 * Checks that the fade plugin gives each word the age of the stretch of source in which it
 * arrived. A clock is advanced by hand, the plugin rewrites a small tree in place, and the helpers
 * build the nodes expected in it.
 */
import type { Root } from "hast";
import { expect, test } from "vitest";
import { StreamRevealClock } from "./stream-reveal-clock.ts";
import { streamWordFadePlugin } from "./stream-word-fade.ts";

/**
 * Every word carries the marker attribute; class and delay are added only while it is younger than
 * the fade.
 */
const word = (value: string, properties = {}) => ({
  type: "element",
  tagName: "span",
  properties: { dataStreamWord: "", ...properties },
  children: [{ type: "text", value }],
});
const unread = (...children: object[]) => ({
  type: "element",
  tagName: "span",
  properties: { ariaHidden: "true" },
  children,
});
const fading = (delay: string) => ({
  className: ["stream-word-fade"],
  style: `animation-delay:${delay}`,
});

test("a word fades in from when it arrived, wherever in the source it stands", () => {
  const source = "Old words [here](https://example.com/a/long/address) came `new` last";
  const clock = new StreamRevealClock();
  // At 300 the first stretch is already older than 280 ms and is forgotten, so its words get no
  // fade. At 400 "came" is 100 ms old and "last" 50 ms, which gives the negative delays below.
  clock.advance(source.indexOf("came"), 0);
  clock.advance(source.indexOf("last"), 300);
  clock.advance(source.length, 350);
  const code = {
    type: "element",
    tagName: "code",
    properties: {},
    children: [{ type: "text", value: "new" }],
  };
  // The tree holds neither the link's address nor the backticks, so adding up text lengths would
  // place "came" too early. The plugin has to look each text up in the source.
  const tree = {
    type: "root",
    children: [
      { type: "text", value: "Old " },
      {
        type: "element",
        tagName: "a",
        properties: {},
        children: [{ type: "text", value: "here" }],
      },
      { type: "text", value: " came " },
      code,
      { type: "text", value: " last" },
    ],
  } as Root;

  streamWordFadePlugin({ clock, blockStart: 0, source, now: 400 })(tree);

  const text = (value: string) => ({ type: "text", value });
  expect(tree.children).toEqual([
    unread(word("Old"), text(" ")),
    { type: "element", tagName: "a", properties: {}, children: [unread(word("here"))] },
    unread(text(" "), word("came", fading("-100ms")), text(" ")),
    code,
    unread(text(" "), word("last", fading("-50ms"))),
  ]);
});
