import { I18nKey } from "#/i18n/declaration.ts";
import { getAcpRegistryEntry } from "./provider-registry.ts";
import { getAcpProvider } from "./providers.ts";

/** An input for something that an agent finds in its environment. */
export type AcpCredentialField = {
  /** Of the variable, and of the secret that holds its value. */
  name: string;
  /** Signs the agent in. All others only configure it. */
  secret?: boolean;
  /** Comes from a subscription, not from an API key. */
  subscription?: boolean;
  /** The text of a whole file. */
  multiline?: boolean;
  hint_key: I18nKey;
  /** A path on the user's machine. */
  hint_values?: { file: string };
};

/**
 * What an agent needs beside its API key where it can't find the user's own sign-in: in a container or
 * in the cloud.
 */
const ACP_RESERVED_CREDENTIALS: Readonly<Record<string, AcpCredentialField[]>> = {
  codex: [
    {
      name: "CODEX_AUTH_JSON",
      secret: true,
      subscription: true,
      multiline: true,
      hint_key: I18nKey.ONBOARDING$ACP_SECRET_CODEX_AUTH_JSON_HINT,
      hint_values: { file: "~/.codex/auth.json" },
    },
  ],
  "claude-code": [
    {
      name: "CLAUDE_CODE_OAUTH_TOKEN",
      secret: true,
      subscription: true,
      hint_key: I18nKey.ONBOARDING$ACP_SECRET_OAUTH_TOKEN_HINT,
    },
  ],
  "gemini-cli": [
    {
      name: "GOOGLE_APPLICATION_CREDENTIALS_JSON",
      secret: true,
      multiline: true,
      hint_key: I18nKey.ONBOARDING$ACP_SECRET_FILE_BLOB_HINT,
      hint_values: { file: "~/.config/gcloud/application_default_credentials.json" },
    },
    { name: "GOOGLE_CLOUD_PROJECT", hint_key: I18nKey.ONBOARDING$ACP_SECRET_GCP_PROJECT_HINT },
    { name: "GOOGLE_CLOUD_LOCATION", hint_key: I18nKey.ONBOARDING$ACP_SECRET_GCP_LOCATION_HINT },
    {
      name: "GOOGLE_GENAI_USE_VERTEXAI",
      hint_key: I18nKey.ONBOARDING$ACP_SECRET_VERTEXAI_FLAG_HINT,
    },
  ],
  pi: [
    {
      name: "PI_AUTH_JSON",
      secret: true,
      multiline: true,
      hint_key: I18nKey.ONBOARDING$ACP_SECRET_FILE_BLOB_HINT,
      hint_values: { file: "~/.pi/agent/auth.json" },
    },
  ],
  opencode: [
    {
      name: "OPENCODE_AUTH_CONTENT",
      secret: true,
      multiline: true,
      hint_key: I18nKey.ONBOARDING$ACP_SECRET_AUTH_CONTENT_HINT,
      hint_values: { file: "~/.local/share/opencode/auth.json" },
    },
  ],
};

const SUBSCRIPTION_CREDENTIALS: ReadonlySet<string> = new Set(
  Object.values(ACP_RESERVED_CREDENTIALS)
    .flat()
    .flatMap(({ name, subscription }) => (subscription ? name : [])),
);

export function isAcpSubscriptionCredential(name: string): boolean {
  return SUBSCRIPTION_CREDENTIALS.has(name);
}

/** What the user can give to an agent. None when it asks for nothing, or when it isn't known. */
export function getAcpProviderSecrets(key: string | null | undefined): AcpCredentialField[] {
  const entry = getAcpRegistryEntry(getAcpProvider(key)?.key);
  if (!entry) return [];
  const fields = [...(ACP_RESERVED_CREDENTIALS[entry.key] ?? [])];
  if (entry.api_key_env_var) {
    fields.push({
      name: entry.api_key_env_var,
      secret: true,
      hint_key: I18nKey.ONBOARDING$ACP_SECRET_API_KEY_HINT,
    });
  }
  if (entry.base_url_env_var) {
    fields.push({
      name: entry.base_url_env_var,
      hint_key: I18nKey.ONBOARDING$ACP_SECRET_BASE_URL_HINT,
    });
  }
  return fields;
}

/** A credential, and what the agent ignores beside it. */
export type AcpCredentialConflict = readonly [credential: string, conflicting: string];

export function getAcpCredentialConflicts(
  key: string | null | undefined,
  hasValue: (name: string) => boolean,
): AcpCredentialConflict[] {
  const conflicts = getAcpRegistryEntry(key)?.env_conflicts ?? [];
  return conflicts
    .flatMap(({ dominant, strip }) => strip.map((name) => [dominant, name] as const))
    .filter((names) => names.every(hasValue));
}
