import type { SkillRecord } from "@velquin/agent-server-client";
import { readdir, readFile, stat } from "node:fs/promises";
import { join, parse } from "node:path";
import { parse as parseYaml } from "yaml";
import { z } from "zod";

const USER_FOLDERS = [".agents/skills", ".velquin/skills"];
const PROJECT_FOLDERS = [".agents/skills", ".velquin/skills", ".velquin/microagents"];
const MAX_SKILL_BYTES = 1_000_000;

const Words = z.union([
  z.array(z.string()),
  z.string().transform((text) => text.split(/[\s,]+/).filter(Boolean)),
]);
const text = z.coerce.string().nullish().catch(null);

/** What a skill says of itself between two lines of dashes; a field that makes no sense is left out. */
const FrontMatter = z.object({
  name: z.string().min(1).optional().catch(undefined),
  description: text,
  triggers: Words.nullish().catch(null),
  category: text,
  license: text,
  compatibility: text,
  version: text,
  "disable-model-invocation": z.boolean().optional().catch(undefined),
  "allowed-tools": Words.nullish().catch(null),
  metadata: z.record(z.string(), z.unknown()).nullish().catch(null),
});

export const loadUserSkills = (home: string) => loadAll(home, USER_FOLDERS);

export const loadProjectSkills = (directory: string) => loadAll(directory, PROJECT_FOLDERS);

/** The skills that the extensions package brings along. */
export const loadShippedSkills = (extensionsPath: string) => loadAll(extensionsPath, ["skills"]);

async function loadAll(root: string, folders: string[]): Promise<SkillRecord[]> {
  const found = await Promise.all(folders.map((folder) => loadFolder(join(root, folder))));
  return found.flat();
}

/** A skill is a folder with a SKILL.md, or a Markdown file by itself. */
async function loadFolder(folder: string): Promise<SkillRecord[]> {
  const names = await readdir(folder).catch(() => []);
  const skills = await Promise.all(
    names
      .toSorted((a, b) => a.localeCompare(b))
      .map(async (name) => {
        const isFile = name.endsWith(".md");
        const path = isFile ? join(folder, name) : join(folder, name, "SKILL.md");
        const content = await readSmallFile(path);
        return content === null ? [] : [describeSkill(parse(name).name, path, content, !isFile)];
      }),
  );
  return skills.flat();
}

async function readSmallFile(path: string): Promise<string | null> {
  const found = await stat(path).catch(() => null);
  return found?.isFile() && found.size <= MAX_SKILL_BYTES ? readFile(path, "utf8") : null;
}

function describeSkill(
  fileName: string,
  source: string,
  content: string,
  isFolder: boolean,
): SkillRecord {
  const about = FrontMatter.parse(readFrontMatter(content));
  const triggers = about.triggers ?? [];
  return {
    name: about.name ?? fileName,
    type: triggers.length > 0 ? "knowledge" : isFolder ? "agentskills" : "repo",
    source,
    description: about.description,
    content,
    triggers,
    category: about.category,
    license: about.license,
    compatibility: about.compatibility,
    version: about.version,
    disable_model_invocation: about["disable-model-invocation"],
    allowed_tools: about["allowed-tools"],
    metadata: about.metadata,
  };
}

function readFrontMatter(content: string): unknown {
  const [, header] = /^---\r?\n(.*?)\r?\n---/s.exec(content) ?? [];
  try {
    return (header && parseYaml(header)) || {};
  } catch {
    return {};
  }
}
