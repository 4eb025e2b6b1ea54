/** A secret that the agent reads from a file of its own. */
type SecretFile = {
  secret: string;
  /** Tells the agent where the file is, or the folder that it lies in. */
  variable: string;
  pointsTo: "folder" | "file";
  folder: string;
  file: string;
};

/** What this server knows of a coding agent that it starts as a program. */
export type KnownAgent = {
  name: string;
  command: string[];
  /** What it signs in with. A conversation has these also when they were saved after its start. */
  credentials: string[];
  /** The mode in which it works without asking. */
  freeMode?: string;
  /** Variables that have it ask before it acts, where that is no matter of its mode. */
  whenAsking?: Record<string, string>;
  /** It does whatever its model wants, and knows no questions. */
  neverAsks?: true;
  /** The option that sets how hard it thinks. */
  effortOption?: string;
  secretFile?: SecretFile;
  /** With the first variable set, the others would make it sign in the wrong way. */
  conflict?: { with: string; drop: string[] };
};

const npx = (...rest: string[]) => ["npx", "-y", "--prefer-offline", ...rest];

export const KNOWN_AGENTS = new Map<string, KnownAgent>(
  Object.entries({
    antigravity: {
      name: "Google Antigravity",
      command: ["agy", "acp"],
      credentials: ["GEMINI_API_KEY"],
      freeMode: "default",
    },
    "claude-code": {
      name: "Claude Code",
      command: npx("@agentclientprotocol/claude-agent-acp@0.99.1"),
      credentials: ["CLAUDE_CODE_OAUTH_TOKEN", "ANTHROPIC_API_KEY", "ANTHROPIC_BASE_URL"],
      freeMode: "bypassPermissions",
      effortOption: "effort",
      conflict: {
        with: "CLAUDE_CODE_OAUTH_TOKEN",
        drop: ["ANTHROPIC_API_KEY", "ANTHROPIC_BASE_URL"],
      },
    },
    codex: {
      name: "Codex",
      command: npx("@agentclientprotocol/codex-acp@2.2.2"),
      credentials: ["CODEX_AUTH_JSON", "OPENAI_API_KEY", "OPENAI_BASE_URL"],
      freeMode: "agent-full-access",
      effortOption: "reasoning_effort",
      secretFile: {
        secret: "CODEX_AUTH_JSON",
        variable: "CODEX_HOME",
        pointsTo: "folder",
        folder: "codex",
        file: "auth.json",
      },
    },
    "gemini-cli": {
      name: "Gemini CLI",
      command: npx("@google/gemini-cli@0.46.0", "--acp"),
      credentials: [
        "GOOGLE_APPLICATION_CREDENTIALS_JSON",
        "GOOGLE_CLOUD_PROJECT",
        "GOOGLE_CLOUD_LOCATION",
        "GOOGLE_GENAI_USE_VERTEXAI",
        "GEMINI_API_KEY",
        "GEMINI_BASE_URL",
      ],
      freeMode: "default",
      secretFile: {
        secret: "GOOGLE_APPLICATION_CREDENTIALS_JSON",
        variable: "GOOGLE_APPLICATION_CREDENTIALS",
        pointsTo: "file",
        folder: "gemini-cli",
        file: "gcloud-credentials.json",
      },
    },
    "kimi-code": {
      name: "Kimi Code",
      command: npx("@moonshot-ai/kimi-code@0.38.0", "acp"),
      credentials: ["KIMI_CODE_CONFIG_TOML", "KIMI_BASE_URL"],
      freeMode: "yolo",
      secretFile: {
        secret: "KIMI_CODE_CONFIG_TOML",
        variable: "KIMI_CODE_HOME",
        pointsTo: "folder",
        folder: "kimi-code",
        file: "config.toml",
      },
    },
    opencode: {
      name: "OpenCode",
      command: npx("opencode-ai@1.18.23", "acp"),
      credentials: ["OPENCODE_AUTH_CONTENT", "OPENCODE_API_KEY"],
      freeMode: "build",
      // Of the rules that fit, the last one counts.
      whenAsking: { OPENCODE_PERMISSION: '{"*":"ask","todowrite":"allow","todoread":"allow"}' },
    },
    pi: {
      name: "Pi",
      command: npx(
        "--package=pi-acp@0.0.33",
        "--package=@earendil-works/pi-coding-agent@0.83.0",
        "pi-acp",
      ),
      credentials: ["PI_AUTH_JSON", "ANTHROPIC_API_KEY"],
      neverAsks: true,
      secretFile: {
        secret: "PI_AUTH_JSON",
        variable: "PI_CODING_AGENT_DIR",
        pointsTo: "folder",
        folder: "pi",
        file: "auth.json",
      },
    },
  } satisfies Record<string, KnownAgent>),
);
