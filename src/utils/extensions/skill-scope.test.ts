/*
 * Runs one table of sources and types through `classifySkillScope`, covering a blank source, a
 * scope word, marked paths and the fallback.
 */
import { expect, test } from "vitest";
import { classifySkillScope } from "./skill-scope.ts";

// The Windows path ends as project because `C:` precedes `/Users`, so only the directory marker
// matches.
test.each([
  [null, "repo", "project"],
  [" ", "knowledge", "public"],
  ["Public", "repo", "public"],
  ["/srv/public-skills/x", "agentskills", "public"],
  ["/home/ada/.velquin/cache/skills/x", "agentskills", "public"],
  ["global", "agentskills", "personal"],
  ["/home/ada/.velquin/skills/x", "agentskills", "personal"],
  ["/home/ada/shop/.velquin/skills/x", "agentskills", "project"],
  ["C:\\Users\\ada\\.agents\\skills\\x", "agentskills", "project"],
  ["/opt/skills/x", "agentskills", "public"],
] as const)("a skill from %j of type %s is %s", (source, type, scope) => {
  expect(classifySkillScope({ name: "x", source, type })).toBe(scope);
});
