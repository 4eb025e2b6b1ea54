/*
 * Checks that conversations keep their questions apart and that answers find theirs by id.
 */
import { expect, test } from "vitest";
import { useBtwStore } from "./btw-store.ts";

test("keeps the questions of each conversation in order, with their answers", () => {
  const { addPending, resolve, fail, dismiss } = useBtwStore.getState();
  const first = addPending("a", "Why?");
  const second = addPending("a", "How?");
  const other = addPending("b", "When?");
  resolve("a", second, "So.");
  fail("b", other, "No answer came.");
  dismiss("a", first);
  // The entry is gone by now, and a late answer must not bring it back.
  resolve("a", first, "Too late.");
  expect(useBtwStore.getState().entriesByConversation).toEqual({
    a: [{ id: second, question: "How?", status: "done", response: "So." }],
    b: [{ id: other, question: "When?", status: "error", response: "No answer came." }],
  });
});
