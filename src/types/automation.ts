/** "PENDING" and "RUNNING" ones are still at it. */
export type AutomationRunStatus =
  "PENDING" | "RUNNING" | "COMPLETED" | "FAILED" | "CANCELLED" | "SKIPPED";

export type CronTrigger = {
  type: "cron";
  /** Five fields. */
  schedule: string;
  timezone?: string | null;
  /** The schedule in words, from backends that tell it. */
  schedule_human?: string | null;
};

export type EventTrigger = {
  type: "event";
  source: string;
  /** The keys of the events, or patterns of them. */
  on?: string | string[] | null;
  /** A JMESPath expression that has to hold for the event. */
  filter?: string | null;
  destination?: string | null;
};

export type AutomationTrigger = CronTrigger | EventTrigger;

export type RepositorySource = { url: string; ref?: string; provider?: string };

/** Backends add fields as they grow, and old ones lack some. */
export type Automation = {
  id: string;
  name: string;
  description?: string | null;
  trigger: AutomationTrigger;
  enabled: boolean;
  state?: string | null;
  /** Null for one that runs a script. */
  prompt?: string | null;
  model?: string | null;
  agent_profile_id?: string | null;
  /** Seconds. */
  timeout?: number | null;
  timezone?: string | null;
  tags?: string[];
  /** Absent where sandboxes can't be kept. */
  keep_alive?: boolean | null;
  factory_id?: string | null;
  visibility?: string | null;
  notification?: string | null;
  /** "service" when it runs as a service account, whose id is then the user's. */
  run_as_kind?: string | null;
  user_id?: string | null;
  created_by_user_id?: string | null;
  created_at: string;
  updated_at?: string | null;
  last_triggered_at?: string | null;
  disabled_reason?: string | null;
  disabled_detail?: { source?: string } | null;
  disabled_at?: string | null;
  preset_metadata?: Record<string, unknown> | null;
  plugin_spec?: Record<string, unknown> | null;
  repositories?: RepositorySource[];
  plugins?: string[];
  /** Of older records, which know one repository. */
  repository?: string | null;
  branch?: string | null;
  tarball_path?: string | null;
  /** The command that starts the script. */
  entrypoint?: string | null;
  setup_script_path?: string | null;
};

export type AutomationPage = { automations: Automation[]; total: number };

export type AutomationRun = {
  id: string;
  status: AutomationRunStatus;
  conversation_id?: string | null;
  bash_command_id?: string | null;
  sandbox_id?: string | null;
  current_phase?: string | null;
  error_detail?: string | null;
  /** What the backend knows of a fault of its own, in fields that vary. */
  status_detail?: Record<string, unknown> | null;
  /** Dollars. */
  cost?: number | null;
  started_at?: string | null;
  completed_at?: string | null;
  run_metadata?: { finish_tool_response?: unknown } | null;
  /** What a draft's test has made. */
  automation_id?: string;
};

export type AutomationRunPage = {
  /** The newest first. */
  runs: AutomationRun[];
  total: number;
  /** Over all pages. */
  status_counts?: Partial<Record<AutomationRunStatus, number>>;
};

export type AutomationTagCount = { tag: string; count: number };

export type AutomationFactory = { id: string; name: string; automation_count?: number };

/** The paths to which an automation can be sent: a script's bundle, a prompt, one with plugins. */
export const DRAFT_ENDPOINTS = ["/v1", "/v1/preset/prompt", "/v1/preset/plugin"] as const;
export type DraftEndpoint = (typeof DRAFT_ENDPOINTS)[number];

export type DraftValidationError = { code: string; message: string; field: string | null };

/** An automation that was saved before it was finished. */
export type AutomationDraft = {
  id: string;
  endpoint: DraftEndpoint;
  name: string | null;
  /** The request that would create it. */
  draft: Record<string, unknown>;
  validationErrors: DraftValidationError[] | null;
  /** Whether it can be tried as it is. */
  dispatchable: boolean;
  sourceAutomationId: string | null;
  /** The disabled automation that its test has made. */
  materializedAutomationId: string | null;
  lastTestRunId: string | null;
  createdAt: string;
  updatedAt: string;
};

export type AutomationDraftPage = { drafts: AutomationDraft[]; total: number };

export type CustomWebhook = {
  id: string;
  name: string;
  /** What triggers call it by. */
  source: string;
  webhook_url: string;
  event_key_expr: string;
  signature_header: string;
  signature_scheme: string;
  /** Only in the answer that made it up. */
  webhook_secret?: string;
  enabled: boolean;
};

export type NewCustomWebhook = Pick<
  CustomWebhook,
  "name" | "source" | "event_key_expr" | "signature_header"
> &
  Partial<Pick<CustomWebhook, "signature_scheme" | "webhook_secret">>;

export type KvEntry = {
  key: string;
  /** The value as JSON, set out in lines. */
  text: string;
  /** False where the page would round a number when it writes the value back. */
  isEditable: boolean;
  /** Of the whole store, when the entry was read. */
  version: number;
  updated_at?: string | null;
};

export type KvChange = { key: string; value: unknown };

export type GitSyncStatus = {
  enabled: boolean;
  encryption_enabled: boolean;
  keep_activation_local?: boolean;
  repo_url: string | null;
  branch: string | null;
  path: string | null;
  interval_seconds: number;
  dirty_count: number;
  last_synced_commit: string | null;
  last_synced_at: string | null;
  last_error: string | null;
  last_error_at: string | null;
  sync_in_progress?: boolean;
  sync_started_at?: string | null;
};

/** Only what changes. Null empties a field, and takes a stored token or key away. */
export type GitSyncChange = Partial<
  Pick<GitSyncStatus, "enabled" | "keep_activation_local" | "interval_seconds"> & {
    repo_url: string | null;
    branch: string | null;
    path: string | null;
    author_name: string | null;
    author_email: string | null;
    token: string | null;
    encryption_key: string | null;
  }
>;

export type PluginSource = { source: string; ref?: string; repo_path?: string };

export type PluginSpecRequest = {
  name: string;
  plugin: PluginSource;
  config?: Record<string, unknown>;
  /** Null: whatever the plugin suggests. */
  trigger: AutomationTrigger | null;
  template: { id: string; version: string };
  enabled: boolean;
};

/** What a foreign plugin says of itself. */
export type PluginSpecPreflight = {
  manifest?: { name?: unknown; description?: unknown; config_schema?: unknown };
  resolved_ref?: unknown;
  suggested_trigger?: unknown;
};

/** What a file with an automation holds. */
export type AutomationImportSpec = {
  name: string;
  prompt: string | null;
  trigger: {
    type: "cron" | "schedule" | "event";
    schedule?: string;
    schedule_human?: string;
    timezone?: string;
    source?: string;
    on?: string | string[];
    filter?: string;
  };
  enabled: boolean;
  script?: { entrypoint: string; setup_script_path?: string; tarball_base64: string };
  repository?: string;
  branch?: string;
  model?: string | null;
  timeout?: number | null;
  plugins?: string[];
  notification?: string;
  timezone?: string;
};

/** Answers of `run-as` go by this. */
export type RunAsChange = { to: "self" } | { to: "service"; service_account_id: string };
