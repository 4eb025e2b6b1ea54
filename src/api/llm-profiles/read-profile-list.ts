import { isRecord } from "#/utils/data/is-record.ts";

const isProfile = (item: unknown) =>
  isRecord(item) && typeof item.name === "string" && typeof (item.model ?? "") === "string";

/**
 * Gives the answer of an agent server if its profiles can be shown. Others would break every screen, and
 * with them the way to another backend.
 */
export function readProfileList<Key extends string, Answer extends Record<Key, unknown[]>>(
  answer: Answer,
  key: Key,
): Answer {
  const profiles: unknown = Object(answer)[key];
  if (Array.isArray(profiles) && profiles.every(isProfile)) return answer;
  throw new Error("The agent server answered with something else than profiles.");
}
