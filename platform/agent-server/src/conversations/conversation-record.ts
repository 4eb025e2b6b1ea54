import { renameSync } from "node:fs";
import { join } from "node:path";
import type {
  ConversationInfo,
  ModelRouter,
  Secret,
  StartConversationRequest,
  StartPlanningRequest,
  VelquinAgentProfile,
} from "@velquin/agent-server-client";
import { z } from "zod";
import { readFileSync, writeFileSync } from "../../../server-kit/src/files/patient-files.ts";
import type { SecretMask } from "../../../server-kit/src/secrets/secret-mask.ts";
import type { NewEvent } from "../agent/agent-session.ts";
import type { Worktree } from "./add-worktree.ts";
import { writeDown } from "./write-down.ts";

export type StartRequest = StartConversationRequest | StartPlanningRequest;

type ExternalSession = {
  /** The agent's own name for it; null when it has to begin a new one. */
  id: string | null;
  /** The id of the last event that it knows of. */
  toldUntil: string | null;
  /** What it has cost so far, in dollars. */
  cost: number;
};

/** What is kept of a conversation besides its events. */
export type ConversationRecord = {
  /** As the API answers it, but for what follows from elsewhere: from its events and its children. */
  info: ConversationInfo;
  /** Without its first message, which is an event, and its secrets, which stand below. */
  request: StartRequest;
  /** As it was at the start, so that the agent stays the same. Other kinds of agents have none. */
  profile?: VelquinAgentProfile | null;
  /** Typed-in values are encrypted. */
  secrets: Record<string, Secret>;
  /** Those that were added after the start, with encrypted credentials. */
  mcpServers?: Record<string, Record<string, unknown>>;
  router: ModelRouter;
  /** What its first run is for. Stands here until then, so that no crash leaves it without a task. */
  firstMessage?: NewEvent | undefined;
  /** Set when its last run has ended with the server, and not because somebody wanted it so. */
  wasCutShort?: boolean;
  /** Set when it began with another consent than the settings gave, such as an automation's. */
  hasOwnPolicy?: boolean;
  /** Set when it works on a task for the agent of its parent, with which it ends. */
  isTask?: boolean;
  /** Where an agent that is a program of its own goes on. */
  externalSession?: ExternalSession;
  /** Set when the conversation works in a worktree of its own. */
  worktree?: Worktree;
};

export type RecordChanges = Partial<Omit<ConversationRecord, "info">> & {
  info?: Partial<ConversationInfo>;
};

/** What the agent's side needs of a conversation. */
export type RecordKeeper = {
  /** Where its files are. Nobody else can read them. */
  readonly folder: string;
  readonly record: ConversationRecord;
  change(changes: RecordChanges): void;
  /** Hides the secrets that the agent could come upon. */
  mask(): SecretMask;
};

const FILE = "conversation.json";

const Stored = z.object({
  info: z.looseObject({ id: z.string(), updated_at: z.string(), execution_status: z.string() }),
  request: z.looseObject({}),
  secrets: z.looseObject({}),
  router: z.looseObject({}),
});

export function readRecord(folder: string): ConversationRecord {
  const record: unknown = JSON.parse(readFileSync(join(folder, FILE), "utf8"));
  Stored.parse(record);
  return record as ConversationRecord;
}

/** Whoever reads finds the old record or the new one, never half of it. */
export function writeRecord(folder: string, record: ConversationRecord): void {
  const draft = join(folder, `${FILE}.new`);
  writeDown(() => writeFileSync(draft, JSON.stringify(record, null, 2), { mode: 0o600 }));
  renameSync(draft, join(folder, FILE));
}
