/*
 * Checks how a skill's text is freed from the lines the server puts around it, and how its
 * important passages become bold.
 */
import { expect, test } from "vitest";
import { emphasiseImportantTags, parseSkillContent } from "./skill-content.ts";

const MATCH = 'The following information has been included based on a keyword match for "test".';

// Frame lines count only before the first line of the skill's own: a later "Skill location:" or
// match line stays in the body. A frame with nothing after it gives an empty body.
test.each([
  [
    `\n${MATCH}\nIt may or may not be relevant.\n\nSkill location: /skills/test.md\n(Use this path to resolve files)\n\n# Tests\n\nSkill location: here\n`,
    { matchInfo: MATCH, filePath: "/skills/test.md", body: "# Tests\n\nSkill location: here" },
  ],
  [`\n# Tests\n${MATCH}`, { matchInfo: "", filePath: "", body: `# Tests\n${MATCH}` }],
  [MATCH, { matchInfo: MATCH, filePath: "", body: "" }],
])("the frame around a skill's text ends with its first own line: %j", (content, parts) => {
  expect(parseSkillContent(content)).toEqual(parts);
});

test("what a skill calls important is bold, also across lines", () => {
  // The tags differ in case and the first pair spans lines; the space inside them must go, or the
  // asterisks wouldn't make bold text.
  const text = "<IMPORTANT>\nAsk\nfirst. </important> Then <important>push</important>.";
  expect(emphasiseImportantTags(text)).toBe("**Ask\nfirst.** Then **push**.");
});
