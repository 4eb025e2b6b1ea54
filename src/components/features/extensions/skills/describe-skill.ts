import type { SkillRecord } from "@velquin/agent-server-client";

const FRONT_MATTER = /^---\r?\n([\s\S]*?)\r?\n---(?:\r?\n|$)/;

/** The forms in which skill files give their description, the most special one first. */
const DESCRIPTION_FORMS = [
  /^description:[ \t]*\|[ \t]*\r?\n((?:[ \t].*(?:\r?\n|$))+)/m,
  /^description:[ \t]*["'](.*)["']/m,
  /^description:[ \t]*(\S.*)/m,
];

function findDescription(frontMatter: string): string | undefined {
  for (const form of DESCRIPTION_FORMS) {
    const [, text = ""] = form.exec(frontMatter) ?? [];
    const description = text.replaceAll(/^[ \t]+/gm, "").trim();
    if (description) return description;
  }
  return undefined;
}

/** What a skill says of itself: its description, or else how its text begins. */
export function describeSkill({ description, content }: SkillRecord): string {
  if (description?.trim()) return description.trim();
  const text = content?.trim() ?? "";
  const [block = "", frontMatter = ""] = FRONT_MATTER.exec(text) ?? [];
  const found = findDescription(frontMatter);
  if (found) return found;
  const body = text.slice(block.length).trim();
  const withoutHeading = body.replace(/^#+\s+.*(?:\r?\n)*/, "").trim();
  const [paragraph = ""] = withoutHeading.split(/\r?\n[ \t]*\r?\n/, 1);
  return paragraph.replaceAll(/\s+/g, " ").trim();
}
