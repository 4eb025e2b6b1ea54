/*
 * Passes project requests to the active agent server and checks most of what comes back against
 * tolerant schemas. A field that a screen can do without falls back to a plain value, while a
 * record without its key fields is invalid: in a list it is left out, alone it makes `read` throw.
 * Answers to updates, deletions and other plain commands are handed on unchecked, as is an
 * artifact's text.
 */
import {
  type CreateProjectRequest,
  ExecutionStatus,
  type Project,
  type ProjectArtifact,
  type ProjectConversation,
  type ProjectConversations,
  type ProjectMemoryFile,
  ProjectsClient,
  type UpdateProjectRequest,
} from "@velquin/agent-server-client";
import * as z from "zod/mini";
import { dropDirectionMarks } from "#/utils/data/drop-direction-marks.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { filledText, listOf, orNull } from "#/utils/data/tolerant-schemas.ts";
import { projectArtifactMimeType } from "#/utils/projects/project-artifact-kind.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";

const openClient = () => new ProjectsClient(getAgentServerClientOptions());

/**
 * Anything but a string, a missing field included, becomes an empty text, so it never makes its
 * record invalid.
 */
const text = z.catch(z.string(), "");
/** Stands on rows and inside of sentences, and mustn't turn what is around it. */
const shownName = z.pipe(z.string(), z.transform(dropDirectionMarks));
/** Without anything to be seen it is none. */
const title = z.pipe(
  shownName,
  z.transform((name) => (/[^\p{C}\p{Z}\p{Default_Ignorable_Code_Point}]/u.test(name) ? name : "")),
);
const textOrNull = orNull(z.string());
/**
 * A size that is missing or no number counts as 0.
 */
const size = z.catch(z.number(), 0);

/**
 * Only `id` and `name` can make a project invalid: `{ id: "a", name: 5 }` fails, while `{ id: "b",
 * name: "Release" }` passes with empty texts and nulls for the rest.
 */
const projectSchema = z.object({
  id: filledText,
  name: shownName,
  description: text,
  coordinator_conversation_id: textOrNull,
  worker_agent_profile_id: textOrNull,
  created_at: text,
  updated_at: text,
});

/**
 * Only a missing or empty `conversation_id` fails here. A title of nothing but a zero-width space
 * and a blank becomes "", an unknown execution status "idle". Among the pull requests a broken
 * entry drops out by itself, and something that is no list becomes an empty one.
 */
const conversationSchema = z.object({
  conversation_id: filledText,
  title: z.catch(title, ""),
  execution_status: z.catch(z.enum(ExecutionStatus), "idle"),
  // The board knows where to put one that is new.
  attention: z.catch(z.custom<ProjectConversation["attention"]>(isFilledText), "idle"),
  resolved: orNull(z.enum(["user", "auto"])),
  resolve_note: textOrNull,
  turn: orNull(z.enum(["finished", "asking"])),
  ask: orNull(shownName),
  pull_requests: z.catch(
    listOf(z.object({ owner: filledText, repo: filledText, number: z.number() })),
    [],
  ),
  automation_id: textOrNull,
  parent_conversation_id: textOrNull,
  created_at: text,
  updated_at: text,
});

/**
 * A broken coordinator becomes null, but `conversations` has no fallback: without that list the
 * whole answer is refused, rather than shown as a project with no conversations.
 */
const conversationsSchema = z.object({
  project_id: text,
  coordinator: orNull(conversationSchema),
  conversations: listOf(conversationSchema),
});

/**
 * The name is what later calls ask for an artifact by, so a record without one is of no use. An
 * unknown source counts as "agent".
 */
const artifactSchema = z.object({
  name: filledText,
  size,
  source: z.catch(z.enum(["user", "agent"]), "agent"),
  conversation_id: textOrNull,
  created_at: text,
  updated_at: text,
});

const memoryFileSchema = z.object({ name: filledText, size, revision: text, updated_at: text });

/** Agent servers of other versions may leave something out, or send what nobody here knows. */
function read<Value>(schema: z.ZodMiniType<Value>, answer: unknown): Value {
  // `safeParse` reports a failure by leaving `data` undefined instead of throwing, so the caller
  // gets the one message below and no schema details. No schema used here gives undefined for a
  // valid answer.
  const { data } = schema.safeParse(answer);
  if (data !== undefined) return data;
  throw new Error("The agent server returned project data that this page doesn't understand.");
}

/** The projects of the active agent server. Clouds have none. */
export const ProjectsService = {
  listProjects: async (): Promise<Project[]> =>
    read(listOf(projectSchema), await openClient().listProjects()),
  getProject: async (id: string): Promise<Project> =>
    read(projectSchema, await openClient().getProject(id)),
  createProject: async (request: CreateProjectRequest): Promise<Project> =>
    read(projectSchema, await openClient().createProject(request)),
  // The answer isn't read through `projectSchema`, so don't count on its fallbacks here.
  updateProject: async (id: string, changes: UpdateProjectRequest) =>
    openClient().updateProject(id, changes),
  /** Its files and memory go with it, its conversations stay. */
  deleteProject: async (id: string) => openClient().deleteProject(id),

  listConversations: async (id: string): Promise<ProjectConversations> =>
    read(conversationsSchema, await openClient().listConversations(id)),
  setConversationResolved: async (id: string, conversationId: string, isResolved: boolean) =>
    openClient().setConversationResolved(id, conversationId, isResolved),
  /** The conversation itself stays. */
  removeConversation: async (id: string, conversationId: string) =>
    openClient().removeConversation(id, conversationId),

  listArtifacts: async (id: string): Promise<ProjectArtifact[]> =>
    read(listOf(artifactSchema), await openClient().listArtifacts(id)),
  uploadArtifact: async (id: string, file: File): Promise<ProjectArtifact> =>
    read(artifactSchema, await openClient().uploadArtifact(id, file)),
  readArtifactText: async (id: string, name: string) => openClient().readArtifactText(id, name),
  /** Typed by its name: what the server says of a foreign file decides nothing here. */
  async downloadArtifact(id: string, name: string): Promise<Blob> {
    const blob = await openClient().downloadArtifact(id, name);
    // Wrapping the blob replaces the type that came with the download and leaves the bytes as they
    // are.
    return new Blob([blob], { type: projectArtifactMimeType(name) });
  },
  deleteArtifact: async (id: string, name: string) => openClient().deleteArtifact(id, name),

  listMemory: async (id: string): Promise<ProjectMemoryFile[]> =>
    read(listOf(memoryFileSchema), await openClient().listMemory(id)),
  async readMemory(id: string, file: string): Promise<string> {
    // An object without a usable `content` reads as an empty text; an answer that is no object
    // throws.
    return read(z.object({ content: text }), await openClient().readMemory(id, file)).content;
  },
};
