/*
 * Checks the order of the fallbacks: the description field, then the front matter in its plain,
 * quoted and block forms, then the first paragraph after a heading.
 */
import { expect, test } from "vitest";
import { describeSkill } from "./describe-skill.ts";

/**
 * The description stands between two other keys, so a pattern that reads too far would take in the
 * licence line.
 */
const withFrontMatter = (description: string) =>
  `---\nname: x\n${description}\nlicense: MIT\n---\n\n# Title\n\nBody`;

test.each([
  [{ description: " Short. ", content: "other" }, "Short."],
  [{ description: "  ", content: withFrontMatter("description: Plain: text") }, "Plain: text"],
  [{ content: withFrontMatter('description: "It\'s \\"quoted\\""') }, 'It\'s \\"quoted\\"'],
  [{ content: withFrontMatter("description: |\n  One\n  two") }, "One\ntwo"],
  [{ content: withFrontMatter("description: |\r\n  One\r\n  two\r") }, "One\r\ntwo"],
  [{ content: withFrontMatter("description:") }, "Body"],
  [{ content: "# Title\n\nOne\n  line\n\nAnother" }, "One line"],
  [{ content: "# Title only" }, ""],
  [{ content: null }, ""],
])("%j is described as %j", (skill, description) => {
  expect(describeSkill({ name: "x", ...skill })).toBe(description);
});
