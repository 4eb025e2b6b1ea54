import type { KvChange, KvEntry } from "#/types/automation.ts";

/** The strings and numbers of a JSON text. What looks like a number in a string belongs to that. */
const STRINGS_AND_NUMBERS = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d[\w.+-]*/g;

/** Whether JavaScript would write the number back as another one: a whole one, or one beyond its range. */
const isLongNumber = (token: string): boolean =>
  /^-?\d+$/.test(token)
    ? String(Number(token)) !== token
    : !token.startsWith('"') && !Number.isFinite(Number(token));

export const hasLongNumber = (json: string): boolean =>
  json.match(STRINGS_AND_NUMBERS)?.some(isLongNumber) ?? false;

const formatKvValue = (value: unknown): string => JSON.stringify(value, null, 2);

/** Shows each number as it was written, as long as it may be. */
export function readKvEntry(answer: string): KvEntry {
  if (!hasLongNumber(answer)) {
    const { value, ...entry } = JSON.parse(answer);
    return { ...entry, text: formatKvValue(value), isEditable: true };
  }
  // A string keeps its digits. The character in front tells it from the value's own strings.
  const marked = answer.replace(STRINGS_AND_NUMBERS, (token) =>
    isLongNumber(token) ? `"\\u0000${token}"` : token,
  );
  const { value, ...entry } = JSON.parse(marked);
  const text = formatKvValue(value).replace(/"\\u0000([^"]+)"/g, "$1");
  return { ...entry, text, isEditable: false };
}

type KvDraftDiff = {
  changes: KvChange[];
  /** What can't be saved as it stands. */
  invalidKeys: ReadonlySet<string>;
};

/** What the user has typed, by key, against what is stored. Another layout is no change. */
export function diffKvDrafts(
  entries: readonly KvEntry[],
  drafts: ReadonlyMap<string, string>,
): KvDraftDiff {
  const changes: KvChange[] = [];
  const invalidKeys = new Set<string>();
  for (const { key, text } of entries) {
    const draft = drafts.get(key);
    if (draft === undefined || draft === text) continue;
    try {
      const value: unknown = JSON.parse(draft);
      if (hasLongNumber(draft)) invalidKeys.add(key);
      else if (JSON.stringify(value) !== JSON.stringify(JSON.parse(text))) {
        changes.push({ key, value });
      }
    } catch {
      invalidKeys.add(key);
    }
  }
  return { changes, invalidKeys };
}
