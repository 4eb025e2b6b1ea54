export type McpOAuthClient = {
  type: "oauth";
  client_auth_method?: "none" | "client_secret_post" | "client_secret_basic" | "private_key_jwt";
  scopes?: string | string[];
  client_id?: string;
  client_secret?: string;
};

/** The tokens that a sign-in gave. Callers pass it on whole and look no further. */
export type McpOAuthState = { tokens?: Record<string, unknown> } & Record<string, unknown>;

export type McpAuthCredential =
  | { strategy: "none" }
  | { strategy: "api_key"; value: string; header_name?: string }
  | { strategy: "bearer"; value: string }
  | { strategy: "basic"; username: string; password: string }
  | { strategy: "header"; headers: Record<string, string> }
  | { strategy: "oauth2"; authentication?: McpOAuthClient; state?: McpOAuthState };

export type StdioMcpServerEntry = {
  transport: "stdio";
  command: string;
  args?: string[];
  env?: Record<string, string>;
  cwd?: string;
  description?: string;
  icon?: string;
  timeout?: number;
  /** Only a server that is switched off has this field. */
  enabled?: false;
};

export type RemoteMcpServerEntry = {
  transport: "sse" | "http" | "streamable-http";
  url: string;
  headers?: Record<string, string>;
  auth?: McpAuthCredential;
  description?: string;
  icon?: string;
  /** Milliseconds for each request; 0 sets no limit. */
  timeout?: number;
  sse_read_timeout?: number;
  keep_alive?: boolean;
  /** Only a server that is switched off has this field. */
  enabled?: false;
};

export type McpServerEntry = StdioMcpServerEntry | RemoteMcpServerEntry;

/** Settings key to server. */
export type McpConfig = Record<string, McpServerEntry>;

/** Merged into the stored entry; a null removes the field. */
export type McpServerPatch = Record<string, unknown>;

export type McpTestServer =
  | { type: "stdio"; command: string; args?: string[]; env?: Record<string, string> }
  | {
      type: "sse" | "http";
      url: string;
      headers?: Record<string, string>;
      auth?: McpAuthCredential;
    };

export type McpTestRequest = {
  server: McpTestServer;
  name?: string;
  /** Seconds for each step; 15 when absent. */
  timeout?: number;
  /** Called once the tools are known. */
  tool_call?: { name: string; arguments: Record<string, unknown> };
};

export type McpToolResult = { text: string; is_error: boolean };

export type McpErrorKind = "connection" | "timeout" | "authorization" | "credentials" | "unknown";

export type McpTestResponse =
  | { ok: true; tools: string[]; tool_result?: McpToolResult; oauth_state?: McpOAuthState }
  | { ok: false; error: string; error_kind: McpErrorKind };

export type McpOAuthStartRequest = McpTestRequest & {
  /** The server as the browser reaches it, where the sign-in leads back to. */
  callback_base_url?: string;
};

export type McpOAuthStartResponse = {
  ok: boolean;
  job_id?: string;
  authorization_url?: string;
  error?: string;
  error_kind?: McpErrorKind;
};

export type McpOAuthStatus = {
  status: "running" | "succeeded" | "failed";
  callback_ready: boolean;
  authorization_url?: string;
  tools?: string[];
  tool_result?: McpToolResult;
  oauth_state?: McpOAuthState;
  error?: string;
  error_kind?: McpErrorKind;
};
