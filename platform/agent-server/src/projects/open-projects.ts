import { randomUUID } from "node:crypto";
import { readdirSync, rmdirSync, rmSync } from "node:fs";
import { type FileHandle, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import {
  compactId,
  type ProjectArtifact,
  type ProjectMemoryFile,
} from "@velquin/agent-server-client";
import { z } from "zod";
import { fileRefusal } from "../../../server-kit/src/files/file-refusal.ts";
import { open, readFileSync, writeFileSync } from "../../../server-kit/src/files/patient-files.ts";
import { makePrivateFolder } from "../../../server-kit/src/files/private-folder.ts";
import { keepRead, openStateFile } from "../../../server-kit/src/files/state-file.ts";
import { isUntouchedFor } from "../../../server-kit/src/files/untouched-for.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";

const longAgo = new Date(0).toISOString();

const StoredFile = z.object({
  name: z.string(),
  /** What its content is called on the disk. Changes with every write. */
  content: z.string(),
  size: z.number().default(0),
  source: z.enum(["user", "agent"]).default("user"),
  conversation_id: z.string().nullable().default(null),
  created_at: z.string().default(longAgo),
  updated_at: z.string().default(longAgo),
});

/** With defaults, so that none is lost for a detail that can't be read. */
const StoredProject = z.object({
  id: z.string(),
  name: z.string(),
  description: z.string().default(""),
  /** Stays when that conversation is deleted. */
  coordinator_conversation_id: z.string().nullable().default(null),
  worker_agent_profile_id: z.string().nullable().default(null),
  created_at: z.string().default(longAgo),
  updated_at: z.string().default(longAgo),
  artifacts: z.array(StoredFile).default([]),
  memory: z.array(StoredFile).default([]),
});

/** In one file, so that no crash can part what refers to one another. */
const StoredProjects = z.object({
  projects: z.array(StoredProject).default([]),
  /** The ids of those whose contents may still be on the disk. */
  deleted: z.array(z.string()).default([]),
});

type StoredFile = z.infer<typeof StoredFile>;
export type StoredProject = z.infer<typeof StoredProject>;

type Shelf = "artifacts" | "memory";
type NewFile = Pick<StoredFile, "name" | "source" | "conversation_id">;

const LIST = "projects.json";
const MAX_NAME_LENGTH = 255;
/** Of files, and of notes. All are named in one file, which an agent gone wild could fill. */
const MAX_FILES = 1000;
/** Nobody has written to it for so long: whoever began it is gone. */
const UNFINISHED_LIFE_MS = 3_600_000;

export type Projects = ReturnType<typeof openProjects>;

/**
 * The projects with their files and memory. Names come from outside, so the disk never sees them: a
 * content has a name that was made up here, and is never changed, only replaced by a new one.
 */
export function openProjects(
  directory: string,
  options: { secrets: SecretBox; warn: (message: string) => void },
) {
  makePrivateFolder(directory);
  const stored = openStateFile(join(directory, LIST), StoredProjects, options);

  /** With any spelling of its id. */
  function findIn(projects: StoredProject[], id: string): StoredProject {
    const project = projects.find((candidate) => compactId(candidate.id) === compactId(id));
    if (!project) throw new ApiError(404, "Project not found");
    return project;
  }
  const read = keepRead(stored);
  const find = (id: string) => findIn(read().projects, id);

  function change<Result>(id: string, apply: (project: StoredProject) => Result): Result {
    return stored.update(({ projects }) => apply(findIn(projects, id)));
  }

  const contentOf = ({ id }: StoredProject, { content }: StoredFile) =>
    join(directory, id, content);

  /** Removes what a server has left behind that was killed in the middle of a change. */
  function clearAway(): void {
    const { projects, deleted } = stored.read();
    // Also what only a damaged entry names, or the copy that was kept of one: it may be put right.
    const lists = readdirSync(directory).filter((name) => name.startsWith(LIST));
    const known = new Set(
      lists.flatMap((name) => readFileSync(join(directory, name), "utf8").match(/[\da-f-]{36}/g)),
    );
    for (const id of deleted) rmSync(join(directory, id), { recursive: true, force: true });
    if (deleted.length > 0) stored.update((state) => void (state.deleted = []));
    for (const { id } of projects) {
      const folder = join(directory, id);
      makePrivateFolder(folder);
      for (const name of readdirSync(folder).filter((entry) => !known.has(entry))) {
        const remains = join(folder, name);
        if (isUntouchedFor(remains, UNFINISHED_LIFE_MS)) rmSync(remains, { force: true });
      }
    }
  }
  try {
    clearAway();
  } catch (error) {
    options.warn(`The remains of projects in ${directory} can't be deleted: ${String(error)}`);
  }

  return {
    list: (): readonly StoredProject[] => read().projects,
    find,
    change,

    create(given: Omit<StoredProject, "id" | "created_at" | "updated_at" | Shelf>): StoredProject {
      const now = new Date().toISOString();
      const times = { created_at: now, updated_at: now };
      const project = { id: randomUUID(), ...given, ...times, artifacts: [], memory: [] };
      const folder = join(directory, project.id);
      makePrivateFolder(folder);
      try {
        stored.update(({ projects }) => projects.push(project));
      } catch (error) {
        rmdirSync(folder);
        throw error;
      }
      return project;
    },

    async remove(id: string): Promise<void> {
      const project = stored.update((state) => {
        const found = findIn(state.projects, id);
        state.projects = state.projects.filter((other) => other !== found);
        state.deleted.push(found.id);
        return found;
      });
      await rm(join(directory, project.id), { recursive: true, force: true });
      stored.update((state) => {
        state.deleted = state.deleted.filter((other) => other !== project.id);
      });
    },

    /** `write` puts the content at the path that it gets, and gives the name of the file. */
    async saveArtifact(
      id: string,
      file: Omit<NewFile, "name">,
      write: (target: string) => Promise<string>,
    ): Promise<StoredFile> {
      const content = randomUUID();
      const folder = join(directory, find(id).id);
      const target = join(folder, content);
      try {
        const name = checkFileName(await write(target));
        const { size } = await stat(target);
        const { entry, replaced } = change(id, ({ artifacts }) =>
          enter(artifacts, { ...file, name, content, size }),
        );
        if (replaced) await discard(join(folder, replaced.content));
        return entry;
      } catch (error) {
        await rm(target, { force: true });
        throw fileRefusal(error, "The file");
      }
    },

    /** The caller closes it. */
    async openArtifact(id: string, name: string): Promise<FileHandle> {
      const project = find(id);
      const file = project.artifacts.find((candidate) => candidate.name === name);
      const content = file && (await open(contentOf(project, file)).catch(() => null));
      if (!content) throw new ApiError(404, "Artifact not found");
      return content;
    },

    async removeArtifact(id: string, name: string): Promise<void> {
      const project = find(id);
      const file = project.artifacts.find((candidate) => candidate.name === name);
      if (!file) return;
      // First, since a full disk has no room for the new list until then.
      await rm(contentOf(project, file), { force: true });
      change(id, (current) => {
        current.artifacts = current.artifacts.filter(({ content }) => content !== file.content);
      });
    },

    readMemory(id: string, path: string): { file: StoredFile; text: string } {
      const project = find(id);
      const file = project.memory.find(({ name }) => name === path);
      if (!file) throw new ApiError(404, "Memory file not found");
      return { file, text: readFileSync(contentOf(project, file), "utf8") };
    },

    /** Nobody else writes meanwhile, so that of two agents' notes none is lost. */
    editMemory(
      id: string,
      { name, ...file }: NewFile,
      edit: (old: string | null) => string | null,
    ): void {
      const path = checkMemoryPath(name);
      const content = randomUUID();
      const target = join(directory, find(id).id, content);
      try {
        const replaced = change(id, (project) => {
          const old = project.memory.find((other) => other.name === path);
          const text = edit(old ? readFileSync(contentOf(project, old), "utf8") : null);
          if (text === null) {
            project.memory = project.memory.filter((other) => other !== old);
          } else {
            writeFileSync(target, text, { mode: 0o600, flag: "wx", flush: true });
            enter(project.memory, { ...file, name: path, content, size: Buffer.byteLength(text) });
          }
          return old && contentOf(project, old);
        });
        if (replaced) void discard(replaced);
      } catch (error) {
        rmSync(target, { force: true });
        throw fileRefusal(error, "The note");
      }
    },
  };
}

/** Never fails, since its successor is already in its place. What stays goes at a later start. */
const discard = (content: string) => rm(content, { force: true }).catch(() => {});

/** Puts the file at the end, in the place of its namesake. */
function enter(
  shelf: StoredFile[],
  { name, ...file }: NewFile & { content: string; size: number },
) {
  const old = shelf.findIndex((other) => other.name === name);
  if (old === -1 && shelf.length >= MAX_FILES) {
    throw new ApiError(409, `The project already has ${MAX_FILES} of them. Delete some first.`);
  }
  const [replaced] = old === -1 ? [] : shelf.splice(old, 1);
  const now = new Date().toISOString();
  const entry = { name, ...file, created_at: replaced?.created_at ?? now, updated_at: now };
  shelf.push(entry);
  return { entry, replaced };
}

export const toArtifact = ({
  name,
  size,
  source,
  conversation_id,
  created_at,
  updated_at,
}: StoredFile): ProjectArtifact => ({
  name,
  size,
  source,
  conversation_id,
  created_at,
  updated_at,
});

export const toMemoryFile = ({
  name,
  size,
  content: revision,
  updated_at,
}: StoredFile): ProjectMemoryFile => ({ name, size, revision, updated_at });

// No address could name these.
const isUnusable = (name: string) =>
  /^\.{0,2}$/.test(name) || /[\p{Cc}\\]/u.test(name) || name.length > MAX_NAME_LENGTH;

function checkFileName(name: string): string {
  if (isUnusable(name) || name.includes("/")) {
    throw new ApiError(400, `A project can't keep a file of the name "${name}". Rename it first.`);
  }
  return name;
}

function checkMemoryPath(path: string): string {
  if (path.length > MAX_NAME_LENGTH || path.split("/").some(isUnusable)) {
    throw new ApiError(400, `"${path}" is no name for a note. Take one such as "testing.md".`);
  }
  return path;
}
