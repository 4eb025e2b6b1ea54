import type {
  ConfirmationPolicy,
  ConversationSettings,
  StartConversationRequest,
} from "@velquin/agent-server-client";
import type { Settings } from "#/api/settings/settings.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";

export const DEFAULT_MAX_ITERATIONS = 500;

const SECURITY_ANALYZERS: ReadonlyMap<unknown, string> = new Map([
  ["llm", "LLMSecurityAnalyzer"],
  ["pattern", "PatternSecurityAnalyzer"],
  ["policy_rail", "PolicyRailSecurityAnalyzer"],
]);

export function resolveMaxIterations(value: unknown): number {
  // An older version has saved others, too.
  return typeof value === "number" && Number.isSafeInteger(value) ? value : DEFAULT_MAX_ITERATIONS;
}

/** In US dollars; nothing where the user set no limit. */
export function resolveMaxBudgetPerRun(value: unknown): number | undefined {
  return typeof value === "number" && value > 0 ? value : undefined;
}

function getConfirmationPolicy(settings: ConversationSettings): ConfirmationPolicy {
  if (settings.confirmation_mode !== true) return { kind: "NeverConfirm" };
  // Only the model's own judgement tells risky steps from harmless ones well enough.
  return settings.security_analyzer === "llm"
    ? { kind: "ConfirmRisky", threshold: "HIGH", confirm_unknown: true }
    : { kind: "AlwaysConfirm" };
}

/** How far an agent goes without the user. */
export function buildConversationPolicySettings({
  conversation_settings: settings,
}: Pick<Settings, "conversation_settings">) {
  const analyzer = SECURITY_ANALYZERS.get(settings.security_analyzer);
  return {
    confirmation_policy: getConfirmationPolicy(settings),
    max_iterations: resolveMaxIterations(settings.max_iterations),
    ...(analyzer && { security_analyzer: { kind: analyzer } }),
  };
}

/** An optional record that says nothing stays out of the request. */
export function unlessEmpty<Fields extends object>(fields: Fields): Fields | undefined {
  const present = dropUndefined(fields);
  return Object.keys(present).length > 0 ? present : undefined;
}

/** Only what differs from the server's defaults: older servers don't know these fields. */
export function getConversationRuntimeOptions(
  settings: ConversationSettings,
): Pick<StartConversationRequest, "worktree_options" | "container"> {
  const base = settings.worktree_base ?? "default_branch";
  const prefix = settings.worktree_branch_prefix ?? "velquin/";
  return {
    worktree_options: unlessEmpty({
      base: base === "default_branch" ? undefined : base,
      ref: base === "ref" ? (settings.worktree_base_ref ?? undefined) : undefined,
      branch_prefix: prefix === "velquin/" ? undefined : prefix,
    }),
    container: unlessEmpty({
      memory: settings.container_memory || undefined,
      cpus: settings.container_cpus ?? undefined,
      browser: settings.container_browser === false ? (false as const) : undefined,
    }),
  };
}
