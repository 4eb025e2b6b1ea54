/*
 * Checks which answers readProfileList lets through and which it rejects.
 */
import { expect, test } from "vitest";
import { readProfileList } from "./read-profile-list.ts";

const read = (profiles: unknown) =>
  readProfileList({ profiles: profiles as unknown[] }, "profiles").profiles;

// The outer array of each row is spread into arguments. A model may be null or missing, and toBe
// demands the same array, not a copy.
test.each([[[]], [[{ name: "a", model: null }, { name: "b" }]]])("%j are profiles", (profiles) => {
  expect(read(profiles)).toBe(profiles);
});

// One bad entry rejects the whole list.
test.each([[[{ name: "a" }, null]], [[{ name: 7 }]], [[{ name: "a", model: {} }]], [null]])(
  "%j are no profiles",
  (answer) => {
    expect(() => read(answer)).toThrow("something else than profiles");
  },
);
