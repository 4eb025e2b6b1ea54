/**
 * The cache keys that more than one screen uses. A key leads from the kind of data to the backend, its
 * organisation and the query's own parameters, so that each beginning of it selects all that lies
 * below. Call sites spread a fixed key and append what is missing.
 *
 * `revision` is the backend's `connectionRevision`, 0 when it has none: data that was read with an
 * older address or key of the backend is never shown for the new one.
 */

type OrgId = string | null;

/** For what changes seldom. */
export const CONFIG_CACHE_OPTIONS = { staleTime: 5 * 60_000, gcTime: 15 * 60_000 };

/** For what an older backend doesn't offer at all: asking again would only delay the answer. */
export const AGENT_PROFILES_RETRY_OPTIONS = { retry: false } as const;

export const QUERY_KEYS = {
  WEB_CLIENT_CONFIG: ["web-client-config"],
  MAIN_APP_COOKIE_AUTH: ["main-app-cookie-auth"],
  AUTHENTICATED: ["user", "authenticated"],
} as const;

export const BACKEND_HEALTH_QUERY_KEYS = {
  forBackend: (backendId: string) => ["backend-health", backendId] as const,
} as const;

export const SETTINGS_QUERY_KEYS = {
  all: ["settings"],
  byScope: (scope: string) => ["settings", scope] as const,
  personal: () => SETTINGS_QUERY_KEYS.byScope("personal"),
} as const;

export const LLM_PROFILES_QUERY_KEYS = { all: ["llm-profiles"] } as const;

export const VERIFIED_MODELS_QUERY_KEY = ["config", "verified-models"] as const;

export const META_PROFILES_QUERY_KEYS = { all: ["meta-profiles"] } as const;

export const AGENT_PROFILES_QUERY_KEYS = {
  all: ["agent-profiles"],
  detail: (backendId: string, orgId: OrgId, name: string) =>
    ["agent-profiles", backendId, orgId, "detail", name] as const,
} as const;

/** Shared by all activations, so that every picker sees one that another has begun. */
export const ACTIVATE_AGENT_PROFILE_MUTATION_KEY = ["activate-agent-profile"] as const;

export const SECRETS_QUERY_KEYS = { all: ["secrets"] } as const;

export const PROVIDER_CONNECTIONS_QUERY_KEYS = { all: ["provider-connections"] } as const;

export const ACP_MODEL_DISCOVERY_QUERY_KEYS = { all: ["acp-model-discovery"] } as const;

export const LLM_SUBSCRIPTION_QUERY_KEYS = {
  all: ["llm-subscription"],
  openaiStatus: ["llm-subscription", "openai", "status"],
  openaiModels: ["llm-subscription", "openai", "models"],
} as const;

export const CONVERSATION_CONFIGURATION_QUERY_KEYS = {
  modelRouterAll: ["conversation-configuration-model-router"],
  cloudCapability: (backendId: string, revision: number) =>
    ["conversation-configuration-cloud-capability", backendId, revision] as const,
  runtimeCapability: (backendId: string, revision: number, address: string | null) =>
    ["conversation-configuration-runtime-capability", backendId, revision, address] as const,
  llmProfiles: (
    backendId: string,
    revision: number,
    conversationId: string | null,
    conversationUrl: string | null,
  ) =>
    conversationId
      ? ([
          "conversation-configuration-llm-profiles",
          backendId,
          revision,
          conversationId,
          conversationUrl,
        ] as const)
      : (["conversation-configuration-llm-profiles", backendId, null] as const),
  modelRouter: (
    backendId: string,
    revision: number,
    conversationId: string | null,
    conversationUrl: string | null,
  ) =>
    [
      "conversation-configuration-model-router",
      backendId,
      revision,
      conversationId ?? "",
      conversationId ? conversationUrl : null,
    ] as const,
} as const;

export const TOOL_CATALOG_QUERY_KEYS = { all: ["tool-catalog"] } as const;

export const SKILL_CATALOG_QUERY_KEYS = { all: ["skill-catalog"] } as const;

export const PLUGINS_QUERY_KEYS = {
  marketplace: ["plugins-marketplace"],
  installed: ["plugins-installed"],
  local: ["plugins-local"],
} as const;

export const MARKETPLACES_QUERY_KEYS = {
  all: ["marketplaces"],
  list: ["marketplaces", "list"],
  catalog: ["marketplaces", "catalog"],
} as const;

export const TAVREL_EXTENSIONS_QUERY_KEYS = {
  all: ["tavrel-extensions"],
  /** Of all backends. */
  lists: ["tavrel-extensions", "installed"],
  installed: (backendId: string, orgId: OrgId, revision: number) =>
    ["tavrel-extensions", "installed", backendId, orgId, revision] as const,
  icon: (backendId: string, orgId: OrgId, revision: number, extensionName: string) =>
    ["tavrel-extensions", "icon", backendId, orgId, revision, extensionName] as const,
} as const;

export const SUPER_ADMIN_SETUP_QUERY_KEYS = {
  all: ["super-admin-setup-state"],
  state: (backendId: string, revision: number) =>
    ["super-admin-setup-state", backendId, revision] as const,
} as const;

export const SETUP_QUERY_KEYS = {
  capabilities: () => ["setup-capabilities"] as const,
} as const;

export const GITLAB_RELAY_QUERY_KEYS = {
  all: ["gitlab-relay"],
  availability: (backendId: string, orgId: OrgId) =>
    ["gitlab-relay", "availability", backendId, orgId] as const,
} as const;

export const LOCAL_WORKSPACES_QUERY_KEYS = {
  all: ["local-workspaces"],
  list: (backendId: string, orgId: OrgId, revision: number) =>
    ["local-workspaces", backendId, orgId, revision] as const,
} as const;

/** Folders of the machine that runs the agent server. */
export const HOST_FOLDER_QUERY_KEYS = {
  home: (backendId: string, orgId: OrgId, revision: number) =>
    ["file", "home", backendId, orgId, revision] as const,
  subdirectories: (path: string | null, backendId: string, orgId: OrgId, revision: number) =>
    ["file", "search_subdirs", path, backendId, orgId, revision] as const,
} as const;

export const AUTOMATIONS_QUERY_KEY = ["automations"] as const;
export const AUTOMATION_DETAIL_QUERY_KEY = ["automation-detail"] as const;
/** The automation's id follows. */
export const AUTOMATION_RUNS_QUERY_KEY = ["automation-runs"] as const;
/** The automation's id follows. */
export const AUTOMATION_KV_QUERY_KEY = ["automation-kv"] as const;
export const AUTOMATION_DRAFTS_QUERY_KEY = ["automation-drafts"] as const;
/** The form that is open, once it is known what stands in it. */
export const AUTOMATION_FORM_QUERY_KEY = ["automation-form"] as const;
export const AUTOMATION_TAGS_QUERY_KEY = ["automation-tags"] as const;
export const AUTOMATION_HEALTH_QUERY_KEY = ["automation-health"] as const;
export const GIT_SYNC_STATUS_QUERY_KEY = ["git-sync-status"] as const;
export const FACTORIES_QUERY_KEY = ["factories"] as const;
export const WORKLOGS_QUERY_KEY = ["worklogs"] as const;

export const AUTOMATION_WEBHOOKS_QUERY_KEYS = {
  forScope: (backendId: string, orgId: OrgId, revision: number) =>
    ["automation-webhooks", backendId, orgId, revision] as const,
} as const;

export const DRAV_QUERY_KEYS = {
  all: ["drav"],
  authState: ["drav", "auth-state"],
  allAgents: ["drav", "agents"],
  agents: (connectionId: string | null) => ["drav", "agents", connectionId] as const,
  session: (connectionId: string | null, sessionId: string | undefined) =>
    ["drav", "agents", connectionId, "session", sessionId] as const,
  sandboxSizes: ["drav", "sandbox-sizes"],
} as const;

export const AGENT_TAVREL_VERSION_QUERY_KEYS = {
  latestVersion: ["agent-tavrel-latest-version"],
} as const;

export const RUNNING_VERSIONS_QUERY_KEYS = {
  forBackend: (backendId: string, kind: string, host: string, orgId: OrgId, revision: number) =>
    ["running-versions", backendId, kind, host, orgId, revision] as const,
  forAutomation: (backendId: string, kind: string, host: string, orgId: OrgId, revision: number) =>
    ["running-automation-versions", backendId, kind, host, orgId, revision] as const,
} as const;

export const CONVERSATION_QUERY_KEYS = {
  /** Every record, and every list of them. */
  details: ["user", "conversation"],
  lists: ["user", "conversations"],
  detail: (conversationId: string | null, backendId: string, orgId: OrgId) =>
    ["user", "conversation", conversationId, backendId, orgId] as const,
  /** The record on whichever backend it was read. */
  detailsOf: (conversationId: string) => ["user", "conversation", conversationId] as const,
  history: (conversationId: string | null) => ["conversation-history", conversationId] as const,
  /** What it has cost, as its runtime counts. */
  metrics: (conversationId: string | null) => ["conversation-metrics", conversationId] as const,
  systemPrompt: (conversationId: string | null) => ["system-prompt", conversationId] as const,
  editorAddress: ["unified", "vscode_url"],
  paginated: (pageSize: number, backendId: string, orgId: OrgId) =>
    ["user", "conversations", "paginated", pageSize, backendId, orgId] as const,
  shared: (backendId: string, orgId: OrgId) =>
    ["user", "conversations", "shared", backendId, orgId] as const,
  startTask: (taskId: string | null) => ["start-task", taskId] as const,
  subConversations: ["v1", "sub-conversations"],
} as const;

/** Everything about the projects of a backend. */
export const PROJECTS_QUERY_KEYS = {
  all: ["projects"],
  forBackend: (backendId: string, revision: number) => ["projects", backendId, revision] as const,
} as const;

/** Shared by all that stop one, so that the composer sees what a card of the list has begun. */
export const STOP_CONVERSATION_MUTATION_KEY = ["stop-conversation"] as const;

/** What the page shows of a conversation's workspace; its id follows. */
export const WORKSPACE_QUERY_KEYS = {
  changes: ["file_changes"],
  diffs: ["file_diff"],
  lineTotals: ["conversation_overview_file_diff"],
  commits: ["git_commits"],
  files: ["workspace-files"],
  fileContents: ["workspace-file-content"],
} as const;

export const LOCAL_PLANNING_CONVERSATION_QUERY_KEYS = {
  create: ["create-local-planning-conversation"],
} as const;
