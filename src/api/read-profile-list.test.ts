/*
 * Checks which lists `readProfileList` accepts: an empty one passes, but a single bad entry
 * refuses the whole list.
 */
import { expect, test } from "vitest";
import { readProfileList } from "./read-profile-list.ts";

test.each([
  [[{ name: "a", model: null }, { name: "b" }], true],
  [[], true],
  [[{ name: "a" }, null], false],
  [[{ name: 7 }], false],
  [[{ name: "a", model: {} }], false],
  [null, false],
])("whether %j can be shown as profiles: %s", (profiles, isShown) => {
  const read = () => readProfileList({ profiles: profiles as unknown[] }, "profiles");
  // `toBe` asks for the very same array, not a copy.
  if (isShown) expect(read().profiles).toBe(profiles);
  else expect(read).toThrow("something else than profiles");
});
