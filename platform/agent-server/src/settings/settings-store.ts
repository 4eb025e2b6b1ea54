import type {
  LookupSecret,
  MetaProfileConfig,
  VelquinAgentProfile,
} from "@velquin/agent-server-client";
import type { SignIns } from "../mcp/sign-in/keep-sign-ins.ts";
import type { ModelAccess } from "../models/model-access.ts";
import type { LlmConfig } from "./llm-profiles.ts";
import type { RunRules } from "./run-rules.ts";

/** What conversations ask of the stored settings, profiles and secrets. */
export type SettingsForConversations = {
  /**
   * Throws an `ApiError` 422 for a profile that is gone, or that names an MCP server or a model
   * router that is gone: no conversation may start with it.
   */
  checkAgentProfile(id: string): void;
  /**
   * Where the model of an LLM profile answers, or of a configuration that came along; null when it
   * is only rehearsed. Throws an `ApiError` 422 that tells the user what is missing.
   */
  modelAccess(llm: string | LlmConfig): ModelAccess | null;
  /** The name of an LLM profile's model, whether or not a request can be made with it. */
  modelName(llmProfileName: string): string;
  /**
   * What an agent works with: where the LLM profile that it names is gone, the active one steps in.
   * Throws an `ApiError` 422 when the user has set none up.
   */
  llmOfAgent(llmProfileName: string): LlmConfig;
  llmProfileNames(): string[];
  /** The router of that name, or the alphabetically first one. Throws when there is none. */
  modelRouter(name: string | null): MetaProfileConfig;
  /** Whether the user has projects switched on. */
  hasProjects(): boolean;
  /**
   * The id of the agent profile for a part in a project. A worker's may be chosen; where that one is
   * gone, the usual one steps in.
   */
  projectProfileId(part: "coordinator" | "worker", chosenId?: string | null): string;
  /** What the user wants to be asked, and what one run may take. */
  runRules(): RunRules;
  /** Whether agents keep notes for later conversations. */
  keepsNotes(): boolean;
  /** The names of those that the user has switched off, for agents whose profile doesn't tell. */
  disabledSkills(): string[];
  /** What tells git whom the user wants named in the agents' commits. */
  gitIdentity(): Record<string, string>;
  /**
   * An agent profile of this server's own kind, or null. What it leaves open is filled in from the
   * settings.
   */
  ownAgentProfile(id: string): VelquinAgentProfile | null;
  /** The agent profile of that id as a conversation reports it, or null. */
  agentProfile(id: string): {
    id: string;
    revision: number;
    agentKind: "velquin" | "acp";
    acpServer: string | null;
    acpModel: string | null;
    /** How to start the agent when it is a program of its own. */
    acpLaunch: {
      acp_server: string;
      acp_command: string | string[] | null;
      acp_args: string[] | null;
      acp_effort: string | null;
      /** With their secrets. */
      mcpServers: Record<string, Record<string, unknown>>;
    } | null;
    secretRefs: string[] | null;
    model: string;
    mcpConfig: Record<string, unknown>;
  } | null;
  /** The saved MCP servers of these names, or all that are switched on. Their secrets are encrypted. */
  mcpServers(names: string[] | null): Record<string, Record<string, unknown>>;
  /** The user's sign-ins to those servers, which every conversation shares. */
  mcpSignIns: SignIns;
  /** Decrypts a value that left this server as ciphertext; other texts come back unchanged. */
  decrypt(value: string): string;
  /** Tells a conversation where to look up all saved secrets. */
  secretLookups(): Record<string, LookupSecret>;
  /** The value of a saved secret, or null. */
  secret(name: string): string | null;
  /** Every saved secret, and key of a model or MCP server: the same list until one of them has changed. */
  secretValues(): readonly string[];
};
