export type ConversationRuntime = "local" | "docker";

/**
 * Answered without a key, and by older servers and proxies with less in it: whatever a caller rests
 * on, it has to look for first.
 */
export type ServerInfo = {
  version?: string;
  sdk_version?: string;
  tools_version?: string;
  workspace_version?: string;
  app_version?: string;
  capabilities?: string[];
  conversation_runtime?: ConversationRuntime;
  available_conversation_runtimes?: ConversationRuntime[];
  execution_runtime?: string;
  app_backend_ingress_url?: string;
  uptime?: number;
  idle_time?: number;
  usable_tools?: string[];
  /** Added on the way by the proxies, never by the agent server. */
  runtime_services?: unknown;
};

export type ToolCatalogEntry = {
  name: string;
  user_selectable: boolean;
  usable: boolean;
  in_default_set: boolean;
  description: string;
};
