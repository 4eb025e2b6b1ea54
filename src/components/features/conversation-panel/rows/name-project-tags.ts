import { compactId } from "@velquin/agent-server-client";
import { normalizeTagText, type TagEntry } from "./tag-labels.ts";

export type KnownProjects = {
  /** By compact id. */
  names: ReadonlyMap<string, string>;
  enabled: boolean;
};

export const isProjectTag = ([key]: TagEntry): boolean => normalizeTagText(key) === "project";

/** A conversation's project by its name. Where projects are off, nothing of them is told. */
export function nameProjectTags(
  entries: readonly TagEntry[],
  { names, enabled }: KnownProjects,
): readonly TagEntry[] {
  if (!entries.some(isProjectTag)) return entries;
  if (!enabled) {
    return entries.filter(
      (entry) => !isProjectTag(entry) && normalizeTagText(entry[0]) !== "resolved",
    );
  }
  return entries.map((entry) => {
    const [key, value] = entry;
    return isProjectTag(entry) ? [key, names.get(compactId(value)) ?? value] : entry;
  });
}
