import { readdir } from "node:fs/promises";
import { join, relative, sep } from "node:path";
import type { SkillRecord } from "@velquin/agent-server-client";
import { z } from "zod";
import { loadPluginFolder } from "../workspace/load-skills.ts";
import {
  nameOfSource,
  placeOf,
  refusal,
  type Source,
} from "../../../server-kit/src/sources/locate-source.ts";
import { readForeignJson } from "../../../server-kit/src/sources/read-foreign-json.ts";

const MANIFEST = "plugin.json";
const MAX_MANIFEST_BYTES = 100_000;
/** More than these are no help to who looks at what a plugin brings. */
const MAX_LISTED_FILES = 500;

/** Within a word. Elsewhere both may stand beside each other. */
const MIXED_LETTERS =
  /\p{sc=Latin}[\p{sc=Cyrillic}\p{sc=Greek}]|[\p{sc=Cyrillic}\p{sc=Greek}]\p{sc=Latin}/u;

export const ItemName = z
  .string()
  .regex(/^[\p{L}\p{N}][\p{L}\p{N} ._-]{0,99}$/u, "It has no usable name.")
  // It could pass for the name of something else.
  .refine((name) => !MIXED_LETTERS.test(name), "Its name mixes letters that look alike.");

export const PluginDetails = z.object({
  description: z.string().default(""),
  version: z.string().nullable().default(null),
  skills: z.array(z.object({ name: z.string(), description: z.string() })),
  files: z.array(z.string()),
});

const Manifest = z.object({
  name: ItemName.optional(),
  description: z.string().optional(),
  version: z.string().max(100).optional(),
  category: z.string().optional(),
  keywords: z.array(z.string()).default([]),
});

/** What a plugin says of itself, and what it brings. One without a manifest is called as its folder. */
export async function readPlugin(folder: string, fallbackName: string) {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files = entries
    .filter((entry) => entry.isFile())
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)).split(sep).join("/"))
    .toSorted();
  const manifest = files.includes(MANIFEST)
    ? await readForeignJson(folder, MANIFEST, MAX_MANIFEST_BYTES)
    : {};
  const {
    name = ItemName.parse(fallbackName),
    category,
    keywords,
    ...about
  } = Manifest.parse(manifest);
  const skills = (await loadPluginFolder(folder)).map((skill) => ({
    name: skill.name,
    description: skill.description ?? "",
  }));
  const tags = [category ?? "", ...keywords];
  return {
    name,
    tags,
    ...PluginDetails.parse({ ...about, skills, files: files.slice(0, MAX_LISTED_FILES) }),
  };
}

export async function readFetchedPlugin(folder: string, wanted: Source) {
  const { source } = wanted;
  const plugin = await readPlugin(folder, nameOfSource(wanted)).catch((error) => {
    throw refusal(source, `Its ${MANIFEST} can't be read: ${describeProblem(error)}`);
  });
  if (plugin.skills.length === 0) {
    throw refusal(source, "It has no skills, and this server uses nothing else.");
  }
  return plugin;
}

/** What is wrong with a file, in one line. */
export const describeProblem = (error: unknown): string =>
  error instanceof z.ZodError
    ? error.issues.map(({ path, message }) => [...path, message].join(": ")).join("; ")
    : error instanceof Error
      ? error.message
      : String(error);

/** The skills in a copy of a plugin, which say where they come from, and not where the copy is. */
export async function loadSkillsOf(folder: string, plugin: Source): Promise<SkillRecord[]> {
  const place = placeOf(plugin);
  const skills = await loadPluginFolder(folder);
  return skills.map((skill) => ({ ...skill, source: skill.source?.replace(folder, () => place) }));
}
