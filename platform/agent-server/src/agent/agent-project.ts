import type { FileHandle } from "node:fs/promises";
import type {
  ProjectArtifact,
  ProjectConversation,
  ProjectMemoryFile,
  PullRequestReference,
} from "@velquin/agent-server-client";

/** The other conversations of a project, for the one that coordinates them. */
export type AgentTeam = {
  /** Starts a conversation that works on a task, and gives its id. Once aborted, it starts none. */
  start(
    work: { title: string; task: string; folder: string; worktree: boolean },
    signal: AbortSignal,
  ): Promise<string>;
  /** False when the message has to wait, because only the user may let that conversation go on. */
  tell(conversationId: string, text: string): Promise<boolean>;
  /** What was said and done in a conversation of the project, or in one that the user has named. */
  read(conversationId: string): Promise<string>;
};

/** The project that a conversation belongs to, as its agent knows it. Each call throws in words. */
export type AgentProject = {
  readonly name: string;
  readonly goal: string;
  files(): ProjectArtifact[];
  /** Replaces the one of that name. */
  saveFile(name: string, file: FileHandle): Promise<void>;
  /** The caller closes it. */
  openFile(name: string): Promise<FileHandle>;
  memory(): ProjectMemoryFile[];
  recall(path: string): string;
  /** Stores what `edit` makes of the old text. Null stands for no file. */
  remember(path: string, edit: (old: string | null) => string | null): void;
  conversations(): ProjectConversation[];
  reportPullRequest(pullRequest: PullRequestReference): void;
  /** Null for all but the coordinator. */
  readonly team: AgentTeam | null;
};
