/*
 * Builds the project that the mock server starts with, and offers the helper that fills in a
 * conversation's defaults. Workers carry the coordinator's id as their parent, and artifacts take
 * their conversation id from the worker that wrote them, so the parts stay linked without repeated
 * ids. One fixed time serves for all dates, which keeps the data the same on each load.
 */
import type {
  Project,
  ProjectArtifact,
  ProjectConversation,
  ProjectMemoryFile,
  PullRequestReference,
} from "@velquin/agent-server-client";

/**
 * What the server holds for one project. The texts of artifacts and memory files sit beside their
 * metadata, so an answer that lists them has to drop `text` or `content`.
 */
export type StoredProject = {
  project: Project;
  coordinator: ProjectConversation | null;
  conversations: ProjectConversation[];
  artifacts: (ProjectArtifact & { text: string })[];
  memory: (ProjectMemoryFile & { content: string })[];
};

export const FIXTURE_TIME = "2026-11-12T10:00:00Z";

type Details = Pick<ProjectConversation, "conversation_id" | "title"> &
  Partial<ProjectConversation>;

/**
 * The details are spread last, so what a caller gives wins over the default, even an explicit
 * null: `turn: null` replaces "finished".
 */
export const createProjectConversation = (details: Details): ProjectConversation => ({
  execution_status: "finished",
  attention: "idle",
  resolved: null,
  resolve_note: null,
  turn: "finished",
  ask: null,
  pull_requests: [],
  automation_id: null,
  parent_conversation_id: null,
  created_at: FIXTURE_TIME,
  updated_at: FIXTURE_TIME,
  ...details,
});

const COORDINATOR_ID = "cc000000-0000-4000-8000-000000000001";

/**
 * The number must have one digit to keep the first group of the id at eight characters: 4 gives
 * "04000000". The details come last and may replace even the parent.
 */
const createWorker = (
  number: number,
  title: string,
  details: Partial<ProjectConversation>,
): ProjectConversation =>
  createProjectConversation({
    conversation_id: `0${number}000000-0000-4000-8000-000000000001`,
    title,
    parent_conversation_id: COORDINATOR_ID,
    ...details,
  });

const pullRequest = (repo: string, number: number): PullRequestReference => ({
  owner: "acme",
  repo,
  number,
});

/**
 * Takes the whole writer, so that the artifact's id and the conversation's cannot drift apart.
 */
const createArtifact = (name: string, size: number, writer: ProjectConversation, text: string) => ({
  name,
  size,
  source: "agent" as const,
  conversation_id: writer.conversation_id,
  created_at: FIXTURE_TIME,
  updated_at: FIXTURE_TIME,
  text,
});

const createMemoryFile = (name: string, size: number, content: string) => ({
  name,
  size,
  revision: "r1",
  updated_at: FIXTURE_TIME,
  content,
});

/**
 * A constant of its own, since an artifact below needs it as its writer.
 */
const changelog = createWorker(1, "Changelog", {
  attention: "asking",
  turn: "asking",
  ask: "Should the changelog name the authors?",
});
/**
 * In pull-requests.ts 398 is merged, 57 has failing checks, 405 is closed and 420 is open with
 * passing checks.
 */
const installDocs = createWorker(4, "Install docs", {
  pull_requests: [
    pullRequest("app", 398),
    pullRequest("docs", 57),
    pullRequest("app", 405),
    pullRequest("app", 420),
    // Nobody knows this one.
    pullRequest("app", 999),
  ],
});

/** Its conversations are in all states that ask for more or less attention. */
export const FIXTURE_PROJECT: StoredProject = {
  project: {
    id: "aa000000-0000-4000-8000-000000000001",
    name: "Release 0.2",
    description: "Everything that the next release still needs.",
    coordinator_conversation_id: COORDINATOR_ID,
    worker_agent_profile_id: null,
    created_at: FIXTURE_TIME,
    updated_at: FIXTURE_TIME,
  },
  coordinator: createProjectConversation({
    conversation_id: COORDINATOR_ID,
    title: "Release 0.2",
  }),
  conversations: [
    changelog,
    createWorker(2, "Publish script", {
      execution_status: "waiting_for_confirmation",
      attention: "needs_you",
      turn: null,
    }),
    createWorker(3, "README", {
      execution_status: "running",
      attention: "working",
      turn: null,
      pull_requests: [pullRequest("app", 412), pullRequest("app", 61)],
    }),
    installDocs,
    createWorker(5, "Locales", {
      attention: "resolved",
      resolved: "auto",
      resolve_note: "0.93 nothing",
    }),
  ],
  artifacts: [
    createArtifact("release-notes.md", 42, changelog, "# Release notes\n\nFaster and calmer.\n"),
    createArtifact("install.md", 36, installDocs, "# Install\n\nRun the installer.\n"),
    createArtifact("upgrade.md", 30, installDocs, "# Upgrade\n\nInstall it anew.\n"),
  ],
  memory: [
    createMemoryFile(
      "MEMORY.md",
      61,
      "- Releases go out on Fridays.\n- [How we test](testing.md)\n",
    ),
    createMemoryFile("testing.md", 38, "Run all tests before each release.\n"),
  ],
};
