// @vitest-environment jsdom
import { expect, test } from "vitest";
import { handleToolCallOnce } from "./handle-tool-call-once.ts";

test("each call is carried out once, and again when that has failed", async () => {
  // "a" counts as carried out already; the number is dropped on reading.
  localStorage.setItem("calls", '["a", 1]');
  const carriedOut: string[] = [];
  const handle = (id: string) =>
    handleToolCallOnce("calls", id, () => {
      carriedOut.push(id);
      if (id === "c" && carriedOut.filter((other) => other === id).length === 1) throw new Error();
    });
  // All start together, but equal ids take turns: the second "b" finds the first noted, and "c"
  // throws, succeeds, then is skipped.
  await Promise.allSettled(["a", "b", "b", "c", "c", "c"].map(handle));
  expect(carriedOut.toSorted()).toEqual(["b", "c", "c"]);
  expect(JSON.parse(localStorage.getItem("calls") ?? "").toSorted()).toEqual(["a", "b", "c"]);

  // Unreadable storage counts as an empty list, so "a" runs now.
  localStorage.setItem("calls", "no list");
  await handle("a");
  expect(carriedOut.at(-1)).toBe("a");
});
