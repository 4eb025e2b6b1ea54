import { isRecord } from "#/utils/data/is-record.ts";

// Tools shape their actions and observations themselves: nothing in them is taken for granted.

/** A field that holds no text counts as empty. */
export const readText = (value: unknown): string => (typeof value === "string" ? value : "");

/** The text of a list of text and image parts. */
export function joinTextParts(parts: unknown): string {
  if (!Array.isArray(parts)) return "";
  return parts
    .flatMap((part: unknown) => (isRecord(part) && part.type === "text" ? readText(part.text) : []))
    .join("\n");
}

/** Never leaves half of a character that takes two places, such as an emoji. */
export function cutText(text: string, length: number, mark = "..."): string {
  if (text.length <= length) return text;
  return text.slice(0, length).replace(/[\uD800-\uDBFF]$/, "") + mark;
}
