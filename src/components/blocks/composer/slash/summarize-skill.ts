const SPANS = [
  /\*\*\*(.+?)\*\*\*/g,
  /\*\*(.+?)\*\*/g,
  /\*(.+?)\*/g,
  /___(.+?)___/g,
  /__(.+?)__/g,
  /_(.+?)_/g,
  /`(.+?)`/g,
  /~~(.+?)~~/g,
];

/** More than a line shows. The patterns take their time with long texts. */
const MAX_LENGTH = 500;

/** The text as it reads once it is drawn. */
export const stripMarkdown = (text: string): string =>
  SPANS.reduce(
    (stripped, span) => stripped.replace(span, "$1"),
    text.slice(0, MAX_LENGTH).replace(/!?\[([^[\]]*)\]\([^()]*\)/g, "$1"),
  );

/** One line about a skill whose author has given it none: its first sentence. */
export function summarizeSkill(content: string): string | undefined {
  const [frontMatter = "", fields = ""] = /^---\n(.*?)\n---(?:\n|$)/s.exec(content) ?? [];
  const [, description] = /^description:(.*)$/m.exec(fields) ?? [];
  if (description !== undefined) {
    return stripMarkdown(description.trim().replace(/^(["'])(.*)\1$/, "$2"));
  }
  const line = content
    .slice(frontMatter.length)
    .split("\n")
    .map((text) => text.trim())
    .find((text) => text && !text.startsWith("#") && text !== "---");
  if (!line) return undefined;
  const text = stripMarkdown(line);
  return /^.*?[.!?]/.exec(text)?.[0] ?? text;
}
