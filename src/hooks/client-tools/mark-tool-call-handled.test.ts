// @vitest-environment jsdom
import { expect, test } from "vitest";
import { markToolCallHandled } from "./mark-tool-call-handled.ts";

test("each call is carried out once", async () => {
  // The 1 isn't a string and gets dropped, while "a" counts as handled.
  localStorage.setItem("calls", '["a", 1]');
  const answers = ["a", "b", "b", "c"].map((id) => markToolCallHandled("calls", id));
  expect(await Promise.all(answers)).toEqual([false, true, false, true]);
  expect(localStorage.getItem("calls")).toBe('["a","b","c"]');

  // Storage that holds no list counts as empty, so the call goes ahead.
  localStorage.setItem("calls", "no list");
  expect(await markToolCallHandled("calls", "a")).toBe(true);
});
