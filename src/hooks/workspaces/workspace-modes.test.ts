/*
 * Checks which modes are offered for each pair of conditions, their order included, and how a
 * runtime from the settings becomes a mode.
 */
import { expect, test } from "vitest";
import { getWorkspaceModeOptions, workspaceModeFromRuntime } from "./workspace-modes.ts";

test.each([
  [true, true, "local_repo new_worktree docker_container"],
  [true, false, "local_repo new_worktree"],
  [false, true, "local_repo docker_container"],
  [false, false, ""],
])("with a workspace %s and Docker %s: %s", (hasWorkspace, isDockerOffered, modes) => {
  expect(getWorkspaceModeOptions({ hasWorkspace, isDockerOffered }).join(" ")).toBe(modes);
});

test("a runtime that nobody knows leaves the mode as it is", () => {
  expect(workspaceModeFromRuntime("worktree", "docker_container")).toBe("new_worktree");
  // "constructor" is inherited by plain objects, so a bare lookup would find it; 1 is not a string
  // at all.
  for (const runtime of [undefined, "constructor", 1]) {
    expect(workspaceModeFromRuntime(runtime, "docker_container")).toBe("docker_container");
  }
});
