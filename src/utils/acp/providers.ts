import { I18nKey } from "#/i18n/declaration.ts";
import { ACP_PROVIDER_REGISTRY, getAcpRegistryEntry } from "./provider-registry.ts";

/** Stands for a command line that the user wrote, in place of an agent of the list. */
export const ACP_CUSTOM_PROVIDER_KEY = "custom";

export const ACP_PROVIDER_FALLBACK_ICON = "cli-generic";

/**
 * The agent's own choice is a preview model, which many Google Cloud projects can't use, and it takes
 * every flash model for its newest one.
 */
const ACP_VERTEX_SAFE_MODEL = "gemini-2.5-pro";

export type AcpProvider = {
  key: string;
  display_name: string;
  /** The words of the command line. */
  default_command: string[];
  description_key?: I18nKey;
  /** For `AgentBrandIcon`. */
  icon: string;
  /** Cloud backends don't have it. */
  local_only: boolean;
};

type ProviderLook = Pick<AcpProvider, "icon" | "local_only"> & { description_key: I18nKey };

/** In the order in which users see them. */
const ACP_PROVIDER_UI: ReadonlyMap<string, ProviderLook> = new Map([
  [
    "claude-code",
    {
      icon: "claude-code",
      description_key: I18nKey.ONBOARDING$AGENT_CLAUDE_CODE_DESCRIPTION,
      local_only: false,
    },
  ],
  [
    "codex",
    {
      icon: "codex",
      description_key: I18nKey.ONBOARDING$AGENT_CODEX_DESCRIPTION,
      local_only: false,
    },
  ],
  [
    "gemini-cli",
    {
      icon: "gemini",
      description_key: I18nKey.ONBOARDING$AGENT_GEMINI_CLI_DESCRIPTION,
      local_only: false,
    },
  ],
  [
    "pi",
    { icon: "pi", description_key: I18nKey.ONBOARDING$AGENT_PI_DESCRIPTION, local_only: true },
  ],
  [
    "opencode",
    {
      icon: "opencode",
      description_key: I18nKey.ONBOARDING$AGENT_OPENCODE_DESCRIPTION,
      local_only: true,
    },
  ],
]);

/** The agents to choose from. Those that only the registry knows come last. */
export const ACP_PROVIDERS: readonly AcpProvider[] = [
  ...new Set([...ACP_PROVIDER_UI.keys(), ...ACP_PROVIDER_REGISTRY.keys()]),
].flatMap((key) => {
  const entry = getAcpRegistryEntry(key);
  if (!entry) return [];
  const { display_name, default_command } = entry;
  return {
    key,
    display_name,
    default_command: [...default_command],
    icon: ACP_PROVIDER_FALLBACK_ICON,
    local_only: true,
    ...ACP_PROVIDER_UI.get(key),
  };
});

/** Nothing for the platform's own agent, a custom command and agents that the page doesn't know. */
export function getAcpProvider(key: string | null | undefined): AcpProvider | undefined {
  return ACP_PROVIDERS.find((provider) => provider.key === key);
}

export function getAcpProvidersForBackend(kind: string): readonly AcpProvider[] {
  return kind === "cloud" ? ACP_PROVIDERS.filter(({ local_only }) => !local_only) : ACP_PROVIDERS;
}

export function getAcpProviderDisplayName(key: string | null | undefined): string | null {
  return getAcpProvider(key)?.display_name ?? null;
}

export function getAcpProviderIcon(key: string | null | undefined): string {
  return getAcpProvider(key)?.icon ?? ACP_PROVIDER_FALLBACK_ICON;
}

/** Null lets the agent choose. */
export function getAcpPreferredDefaultModel(key: string | null | undefined): string | null {
  return key === "gemini-cli" ? ACP_VERTEX_SAFE_MODEL : null;
}
