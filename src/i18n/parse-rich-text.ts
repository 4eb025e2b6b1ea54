export type TextValues = Readonly<Record<string, string | number | undefined>>;

export type RichTextPart = string | { tag: string; parts: RichTextPart[] };

/**
 * Splits a translated text at its `<tag>…</tag>` spans and fills its `{{name}}` placeholders. The
 * values never take part in the splitting: a command such as `cat <file>` stays text.
 */
export function parseRichText(
  text: string,
  tags: readonly string[],
  values: TextValues,
): RichTextPart[] {
  const span = new RegExp(`<(${tags.join("|")})>(.*?)</\\1>`, "gs");
  const parts: RichTextPart[] = [];
  let end = 0;
  const addText = (from: number, to?: number) => {
    const filled = fillPlaceholders(text.slice(from, to), values);
    if (filled) parts.push(filled);
  };
  for (const match of tags.length > 0 ? text.matchAll(span) : []) {
    const [whole, tag = "", content = ""] = match;
    addText(end, match.index);
    parts.push({ tag, parts: parseRichText(content, tags, values) });
    end = match.index + whole.length;
  }
  addText(end);
  return parts;
}

function fillPlaceholders(text: string, values: TextValues): string {
  return text.replace(/\{\{\s*-?\s*(\w+)\s*\}\}/g, (placeholder, name: string) =>
    values[name] === undefined ? placeholder : String(values[name]),
  );
}
