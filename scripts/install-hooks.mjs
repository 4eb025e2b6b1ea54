// Lets git check what is staged before each commit. Plain JavaScript, since `npm install` runs it
// also where the tools of developers are left out.
import { spawnSync } from "node:child_process";
import { existsSync, readdirSync } from "node:fs";

/** Git runs the hooks of one folder only: with another one, the user's own would stop without a word. */
function findOwnHooks() {
  const { stdout } = spawnSync("git", ["rev-parse", "--git-path", "hooks"], { encoding: "utf8" });
  const folder = stdout?.trim();
  if (!folder || folder === ".husky/_" || !existsSync(folder)) return null;
  return readdirSync(folder).some((name) => !name.endsWith(".sample")) ? folder : null;
}

const husky = await import("husky").catch(() => null);
if (husky && existsSync(".git")) {
  const folder = findOwnHooks();
  const problem = folder
    ? `The git hooks in ${folder} are kept. To check commits too, call "npx lint-staged" in their pre-commit.`
    : husky.default();
  if (problem) console.log(problem);
}
