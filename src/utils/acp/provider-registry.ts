/** A secret whose text the agent server writes to a file for the agent. */
type FileSecret = {
  /**
   * For CODEX_AUTH_JSON and the like, the same name as that of the credential field the user fills
   * in, so rename both together.
   */
  secret_name: string;
  /**
   * Gets a path, not the secret's text.
   */
  env_var: string;
  /** Whether the variable names the file or its directory. */
  env_points_to: "dir" | "file";
  /**
   * With "dir" the variable doesn't carry this name, so the agent has to look for exactly this
   * file.
   */
  filename: string;
  subdir: string;
  /**
   * Names of variables that belong with the file: for gemini-cli, the project and location that go
   * with its Google credentials.
   */
  warn_if_unset: string[];
};

/**
 * An agent as the agent server knows it. The page reads only its key, names, command and the variables
 * of its API key; the rest makes it easy to compare the two lists.
 */
export type AcpRegistryEntry = {
  /**
   * Ties the lists together: the looks, reserved credentials and sign-in probes use the same key.
   * A key that differs in one of them is simply not found there.
   */
  key: string;
  display_name: string;
  binary_name: string;
  /**
   * One word per element, with no shell quoting.
   */
  default_command: string[];
  /**
   * Null offers the user no input for a key, as with kimi-code.
   */
  api_key_env_var: string | null;
  /**
   * Independent of the key: kimi-code has only this one, opencode only a key.
   */
  base_url_env_var: string | null;
  /**
   * Need not be the variable of the file secret: pi has HOME here, but PI_CODING_AGENT_DIR for its
   * auth.json.
   */
  data_dir_env_var: string;
  /**
   * Can differ from binary_name: the binary of antigravity is agy.
   */
  agent_name_patterns: string[];
  /**
   * The words are the agent's own, so they can't be carried from one entry to another. Null for
   * pi.
   */
  default_session_mode: string | null;
  /**
   * Goes with effort_levels: an entry sets both or leaves both at their empty defaults.
   */
  effort_config_id: string | null;
  /**
   * From weakest to strongest, and not the same for all: codex has "ultra", claude-code ends at
   * "max".
   */
  effort_levels: string[];
  /** With `dominant` set, the others are taken from the agent's environment. */
  env_conflicts: { dominant: string; strip: string[] }[];
  /**
   * Empty for agents whose secrets are plain variables, such as the token of claude-code.
   */
  file_secrets: FileSecret[];
  session_meta_key: string | null;
  supports_runtime_model_switch: boolean;
  supports_set_session_model: boolean;
};

/**
 * The first flag answers the install prompt, which nobody could do for a server process. The
 * second takes a cached package without asking whether it is stale, which fits the exact versions
 * pinned below.
 */
const NPX = ["npx", "-y", "--prefer-offline"];

/**
 * Spread first in each entry, so that what the entry sets itself wins. The empty arrays are shared
 * by all entries that don't replace them, so they must not be changed in place. Fields without a
 * sensible default are missing here, and the compiler then demands them of each entry.
 */
const COMMON = {
  base_url_env_var: null,
  data_dir_env_var: "HOME",
  default_session_mode: null,
  effort_config_id: null,
  effort_levels: [],
  env_conflicts: [],
  file_secrets: [],
  session_meta_key: null,
  supports_runtime_model_switch: true,
  supports_set_session_model: true,
} satisfies Partial<AcpRegistryEntry>;

/**
 * Order matters for agents without a look of their own: they are offered last, in this order, so
 * antigravity comes before kimi-code. A new entry shows up by itself, with the fallback icon and
 * for local backends only. Keys must be unique, since a later duplicate would replace the earlier
 * one in the map.
 */
const ENTRIES: AcpRegistryEntry[] = [
  {
    ...COMMON,
    key: "antigravity",
    display_name: "Google Antigravity",
    binary_name: "agy",
    default_command: ["agy", "acp"],
    api_key_env_var: "GEMINI_API_KEY",
    agent_name_patterns: ["antigravity"],
    default_session_mode: "default",
  },
  {
    ...COMMON,
    key: "claude-code",
    display_name: "Claude Code",
    binary_name: "claude-agent-acp",
    default_command: [...NPX, "@agentclientprotocol/claude-agent-acp@0.99.1"],
    api_key_env_var: "ANTHROPIC_API_KEY",
    base_url_env_var: "ANTHROPIC_BASE_URL",
    data_dir_env_var: "CLAUDE_CONFIG_DIR",
    agent_name_patterns: ["claude-agent"],
    default_session_mode: "bypassPermissions",
    effort_config_id: "effort",
    effort_levels: ["low", "medium", "high", "xhigh", "max"],
    env_conflicts: [
      {
        dominant: "CLAUDE_CODE_OAUTH_TOKEN",
        strip: ["ANTHROPIC_API_KEY", "ANTHROPIC_BASE_URL"],
      },
    ],
    session_meta_key: "claudeCode",
  },
  {
    ...COMMON,
    key: "codex",
    display_name: "Codex",
    binary_name: "codex-acp",
    default_command: [...NPX, "@agentclientprotocol/codex-acp@2.2.2"],
    api_key_env_var: "OPENAI_API_KEY",
    base_url_env_var: "OPENAI_BASE_URL",
    data_dir_env_var: "CODEX_HOME",
    agent_name_patterns: ["codex-acp"],
    default_session_mode: "agent-full-access",
    effort_config_id: "reasoning_effort",
    effort_levels: ["low", "medium", "high", "xhigh", "max", "ultra"],
    file_secrets: [
      {
        secret_name: "CODEX_AUTH_JSON",
        env_var: "CODEX_HOME",
        env_points_to: "dir",
        filename: "auth.json",
        subdir: "codex",
        warn_if_unset: [],
      },
    ],
  },
  {
    ...COMMON,
    key: "gemini-cli",
    display_name: "Gemini CLI",
    binary_name: "gemini",
    default_command: [...NPX, "@google/gemini-cli@0.46.0", "--acp"],
    api_key_env_var: "GEMINI_API_KEY",
    base_url_env_var: "GEMINI_BASE_URL",
    agent_name_patterns: ["gemini-cli"],
    default_session_mode: "default",
    file_secrets: [
      {
        secret_name: "GOOGLE_APPLICATION_CREDENTIALS_JSON",
        env_var: "GOOGLE_APPLICATION_CREDENTIALS",
        env_points_to: "file",
        filename: "gcloud-credentials.json",
        subdir: "gemini-cli",
        warn_if_unset: ["GOOGLE_CLOUD_PROJECT", "GOOGLE_CLOUD_LOCATION"],
      },
    ],
  },
  {
    ...COMMON,
    key: "kimi-code",
    display_name: "Kimi Code",
    binary_name: "kimi",
    default_command: [...NPX, "@moonshot-ai/kimi-code@0.38.0", "acp"],
    api_key_env_var: null,
    base_url_env_var: "KIMI_BASE_URL",
    data_dir_env_var: "KIMI_CODE_HOME",
    agent_name_patterns: ["kimi"],
    default_session_mode: "yolo",
    file_secrets: [
      {
        secret_name: "KIMI_CODE_CONFIG_TOML",
        env_var: "KIMI_CODE_HOME",
        env_points_to: "dir",
        filename: "config.toml",
        subdir: "kimi-code",
        warn_if_unset: [],
      },
    ],
  },
  {
    ...COMMON,
    key: "opencode",
    display_name: "OpenCode",
    binary_name: "opencode",
    default_command: [...NPX, "opencode-ai@1.18.23", "acp"],
    api_key_env_var: "OPENCODE_API_KEY",
    agent_name_patterns: ["opencode"],
    default_session_mode: "build",
  },
  {
    ...COMMON,
    key: "pi",
    display_name: "Pi",
    binary_name: "pi-acp",
    default_command: [
      ...NPX,
      "--package=pi-acp@0.0.33",
      "--package=@earendil-works/pi-coding-agent@0.83.0",
      "pi-acp",
    ],
    api_key_env_var: "ANTHROPIC_API_KEY",
    agent_name_patterns: ["pi-acp"],
    file_secrets: [
      {
        secret_name: "PI_AUTH_JSON",
        env_var: "PI_CODING_AGENT_DIR",
        env_points_to: "dir",
        filename: "auth.json",
        subdir: "pi",
        warn_if_unset: [],
      },
    ],
  },
];

/** The agents that the agent server can start by their key. */
export const ACP_PROVIDER_REGISTRY: ReadonlyMap<string, AcpRegistryEntry> = new Map(
  ENTRIES.map((entry) => [entry.key, entry]),
);

/**
 * Null covers a missing key as well as one that isn't listed, such as "custom" or the platform's
 * own agent, so callers need only one check.
 */
export function getAcpRegistryEntry(key: string | null | undefined): AcpRegistryEntry | null {
  return ACP_PROVIDER_REGISTRY.get(key ?? "") ?? null;
}
