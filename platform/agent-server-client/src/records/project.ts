import type { ConfirmationPolicy, ExecutionStatus } from "./conversation.ts";

export type Project = {
  id: string;
  name: string;
  description: string;
  coordinator_conversation_id: string | null;
  /** Null stands for the profile "project-worker". */
  worker_agent_profile_id: string | null;
  created_at: string;
  updated_at: string;
};

export type CreateProjectRequest = {
  name: string;
  description?: string;
  /** The server creates and starts the conversation that coordinates the others. */
  coordinator?: {
    working_dir: string;
    title: string;
    confirmation_policy: ConfirmationPolicy;
    security_analyzer?: { kind: string };
    max_iterations: number;
  };
  worker_agent_profile_id?: string;
};

export type UpdateProjectRequest = { name?: string; description?: string };

export type PullRequestReference = { owner: string; repo: string; number: number };

export type ProjectConversation = {
  conversation_id: string;
  title: string;
  execution_status: ExecutionStatus;
  attention: "needs_you" | "asking" | "working" | "idle" | "resolved";
  resolved: "user" | "auto" | null;
  /** "agent", or the score of the critic that resolved it, such as "0.93 critic". */
  resolve_note: string | null;
  turn: "finished" | "asking" | null;
  ask: string | null;
  pull_requests: PullRequestReference[];
  automation_id: string | null;
  parent_conversation_id: string | null;
  created_at: string;
  updated_at: string;
};

export type ProjectConversations = {
  project_id: string;
  coordinator: ProjectConversation | null;
  /** Without the coordinator. */
  conversations: ProjectConversation[];
};

export type ProjectArtifact = {
  name: string;
  size: number;
  source: "user" | "agent";
  conversation_id: string | null;
  created_at: string;
  updated_at: string;
};

export type ProjectMemoryFile = {
  /** A path such as "MEMORY.md". */
  name: string;
  size: number;
  /** Changes with every write. */
  revision: string;
  updated_at: string;
  /** Only when the file is read by itself. */
  content?: string;
};
