const SKILL_LOCATION = "Skill location:";
const MATCH_LINE = "The following information has been included";
const OTHER_MARKERS = ["It may or may not be relevant", "(Use this path to resolve"];

/** Takes the lines apart with which the agent's server frames a skill's text. */
export function parseSkillContent(content: string) {
  const lines = content.split("\n");
  let matchInfo = "";
  let filePath = "";
  const bodyStart = lines.findIndex((line) => {
    if (line.startsWith(MATCH_LINE)) matchInfo = line.trim();
    else if (line.startsWith(SKILL_LOCATION)) filePath = line.slice(SKILL_LOCATION.length).trim();
    else return line.trim() !== "" && !OTHER_MARKERS.some((marker) => line.startsWith(marker));
    return false;
  });
  const body = bodyStart < 0 ? "" : lines.slice(bodyStart).join("\n").trim();
  return { matchInfo, filePath, body };
}

/** Skills mark what matters with a tag that Markdown doesn't know. */
export const emphasiseImportantTags = (markdown: string): string =>
  markdown.replace(
    /<important>(.*?)<\/important>/gis,
    (_tags, text: string) => `**${text.trim()}**`,
  );
