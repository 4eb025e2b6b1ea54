import type { SkillRecord } from "@velquin/agent-server-client";
import { stat } from "node:fs/promises";
import { basename, join, parse } from "node:path";
import { isScalar, Lexer, parseDocument, Parser, visit } from "yaml";
import { z } from "zod";
import { listInside, readInside } from "../../../server-kit/src/files/inside-folder.ts";
import { readdir, readFile } from "../../../server-kit/src/files/patient-files.ts";

export const USER_SKILL_FOLDERS = [".agents/skills", ".velquin/skills"];
const PROJECT_FOLDERS = [".agents/skills", ".velquin/skills", ".velquin/microagents"];
const SKILL_FILE = "SKILL.md";
const MAX_SKILL_BYTES = 1_000_000;
/** A folder may hold more than there is memory. */
const MAX_FOLDER_BYTES = 5_000_000;
const MAX_SKILLS = 1000;
/** In characters: the parser takes up to 20 µs for each in a header that is made to hold it up. */
const MAX_HEADERS_LENGTH = 200_000;
/** In characters: the folders of some conversations. */
const MAX_KNOWN_LENGTH = 2_000_000;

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

type Reader = { list: typeof listInside; read: typeof readInside };

/** A skill goes to the language model: a link must not make one of the user's keys. */
const foreign: Reader = { list: listInside, read: readInside };

/** The user's own links lead where they want them to. */
const own: Reader = {
  list: (root, folder) => readdir(join(root, folder)),
  async read(root, path, maxBytes) {
    const found = await stat(join(root, path));
    if (!found.isFile() || found.size > maxBytes) throw new Error(`${path} is no skill.`);
    return readFile(join(root, path));
  },
};

export const loadUserSkills = (home: string) => loadAll(own, home, USER_SKILL_FOLDERS);

export const loadProjectSkills = (directory: string) =>
  loadAll(foreign, directory, PROJECT_FOLDERS);

/** The skills that the extensions package brings along. */
export const loadShippedSkills = (extensionsPath: string) =>
  loadAll(own, extensionsPath, ["skills"]);

/** The skills of a plugin that lies in this folder. */
export const loadPluginFolder = (directory: string) => loadAll(foreign, directory, ["skills"]);

async function loadAll(reader: Reader, root: string, folders: string[]): Promise<SkillRecord[]> {
  const found = await Promise.all(folders.map((folder) => loadFolder(reader, root, folder)));
  return found.flat();
}

/** A skill is a folder with a SKILL.md, or a Markdown file by itself. */
async function loadFolder(reader: Reader, root: string, folder: string): Promise<SkillRecord[]> {
  const names = await reader.list(root, folder).catch(() => []);
  const skills: SkillRecord[] = [];
  let bytes = 0;
  let headersLength = 0;
  // One that is just being installed has a hidden name.
  const visible = names.filter((name) => !name.startsWith("."));
  for (const name of visible.toSorted((a, b) => a.localeCompare(b)).slice(0, MAX_SKILLS)) {
    if (bytes > MAX_FOLDER_BYTES || headersLength > MAX_HEADERS_LENGTH) break;
    const isFile = name.endsWith(".md");
    const path = isFile ? join(folder, name) : join(folder, name, SKILL_FILE);
    const file = await reader.read(root, path, MAX_SKILL_BYTES).catch(() => null);
    if (file === null) continue;
    bytes += file.length;
    const content = file.toString();
    const header = findHeader(content);
    headersLength += header.length;
    skills.push({
      ...describeSkill(parse(name).name, header, !isFile),
      source: join(root, path),
      content,
    });
  }
  return skills;
}

/** One skill by itself. Throws for a folder without any, and for one that is too large. */
export async function readSkill(root: string, folder: string): Promise<SkillRecord> {
  const content = (await readInside(root, join(folder, SKILL_FILE), MAX_SKILL_BYTES)).toString();
  return { ...describeSkill(basename(folder), findHeader(content), true), content };
}

function describeSkill(
  fileName: string,
  header: string,
  isFolder: boolean,
): Omit<SkillRecord, "source" | "content"> {
  const about = FrontMatter.parse(readHeader(header));
  const triggers = about.triggers ?? [];
  return {
    name: about.name ?? fileName,
    type: triggers.length > 0 ? "knowledge" : isFolder ? "agentskills" : "repo",
    description: about.description,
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

/** What stands between two lines of dashes at the beginning. A longer one is left unread. */
const findHeader = (content: string): string =>
  /^---\r?\n(.{0,10000}?)\r?\n---/s.exec(content)?.[1] ?? "";

/** What headers say. Skills are read anew for each message and each step of an agent. */
const known = new Map<string, unknown>();
let knownLength = 0;

function readHeader(header: string): unknown {
  if (known.has(header)) return known.get(header);
  knownLength += header.length;
  if (knownLength > MAX_KNOWN_LENGTH) {
    known.clear();
    knownLength = header.length;
  }
  // A part of a text keeps the whole one in memory, and a copy doesn't.
  const copy = Buffer.from(header).toString();
  let about: unknown = {};
  try {
    about = parseYaml(copy) || {};
  } catch {
    // As if it said nothing.
  }
  known.set(copy, about);
  return about;
}

/** Of lists and records in each other. */
const MAX_DEPTH = 50;

/** A header that fills the stack of calls may end the whole process: no pattern can be compiled then. */
function isTooDeep(text: string): boolean {
  const parser = new Parser();
  for (const token of new Lexer().lex(text)) {
    // It goes on only while somebody takes what it has found.
    Array.from(parser.next(token));
    if (parser.stack.length > MAX_DEPTH) return true;
  }
  return false;
}

/** Without keys that are lists or records themselves: to name a few hundred in each other takes for ever. */
function parseYaml(text: string): unknown {
  if (isTooDeep(text)) throw new Error("Too much stands in each other.");
  // Its look for double keys compares each with each.
  const document = parseDocument(text, { uniqueKeys: false });
  if (document.errors[0]) throw document.errors[0];
  visit(document, {
    Pair(_, { key }) {
      if (!isScalar(key)) throw new Error("A key is no text.");
    },
  });
  return document.toJS();
}
