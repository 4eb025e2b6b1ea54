import type { ModelAccess } from "../agent/agent-session.ts";

/** What conversations ask of the stored settings, profiles and secrets. */
export type SettingsForConversations = {
  /**
   * Throws an `ApiError` 422 for a profile that is gone, or that names an MCP server or a model
   * router that is gone: no conversation may start with it.
   */
  checkAgentProfile(id: string): void;
  /**
   * The model of an agent profile, or of the LLM profile that is named in its place; null when
   * neither has a model with which a request can be made. Throws an `ApiError` 422 for a profile
   * that does not exist.
   */
  modelAccess(selection: {
    agentProfileId: string | null;
    llmProfileName?: string;
  }): ModelAccess | null;
  /** The name of an LLM profile's model, whether or not a request can be made with it. */
  modelName(llmProfileName: string): string;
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
    systemMessageSuffix: string | null;
  } | null;
  /** Decrypts a value that left this server as ciphertext; other texts come back unchanged. */
  decrypt(value: string): string;
  /** The value of a saved secret, or null. */
  secret(name: string): string | null;
  /** Every saved secret and key of a model: the same list until one of them has changed. */
  secretValues(): readonly string[];
};
