/*
 * Checks the validation with calls that must be refused, each for one exact reason, and with one
 * that passes after its texts are tidied.
 */
import { expect, test } from "vitest";
import { validateChildConversationParams } from "./child-conversation-params.ts";

// The target is compared untrimmed, so `" local "` is unknown, whereas a task of two spaces is
// trimmed and counts as empty.
test.each([
  [{ task: "x" }, "Unknown target undefined."],
  [{ target: " local ", task: "x" }, 'Unknown target " local ".'],
  [{ target: "local", task: "  " }, "`task` is empty."],
  [
    { target: "local", task: "x", branch: "b" },
    '`repository`/`branch` were passed with target="local".',
  ],
  [{ target: "cloud", task: "x", isolation: "x" }, '`isolation` was passed with target="cloud".'],
  [{ target: "cloud", task: "x", branch: "b" }, "`branch` was passed without `repository`."],
  [{ target: "local", task: "x", isolation: "none" }, 'Unknown isolation "none".'],
])("%j launches nothing", (call, error) => {
  expect(validateChildConversationParams(call)).toMatchObject({ status: "error", error });
});

test("arguments lose the space around them, and empty ones count as left out", () => {
  // The blank isolation becomes null first and then takes the default, "worktree"; the other blank
  // texts stay null.
  const call = { target: "local", task: " fix it ", title: " ", repository: "", isolation: " " };
  expect(validateChildConversationParams(call)).toEqual({
    target: "local",
    task: "fix it",
    title: null,
    repository: null,
    branch: null,
    isolation: "worktree",
  });
});
