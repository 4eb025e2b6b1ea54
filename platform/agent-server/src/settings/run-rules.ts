import type { StartConversationRequest } from "@velquin/agent-server-client";
import { z } from "zod";

/** Complete, so that each rule takes the place of an older one. */
export type RunRules = Pick<StartConversationRequest, "confirmation_policy" | "max_iterations"> & {
  security_analyzer: StartConversationRequest["security_analyzer"];
  /** In dollars; undefined where the user has set no limit. */
  max_budget_per_run: number | undefined;
};

const Rules = z.object({
  // What can't be read must not let an agent go on unasked.
  confirmation_mode: z.boolean().default(false).catch(true),
  security_analyzer: z.string().nullish().catch(null),
  max_iterations: z.number().int().positive().catch(500),
  max_budget_per_run: z.number().positive().optional().catch(undefined),
});

const ANALYZERS: Record<string, string> = {
  llm: "LLMSecurityAnalyzer",
  pattern: "PatternSecurityAnalyzer",
  policy_rail: "PolicyRailSecurityAnalyzer",
};

/** The rules that clients give a conversation at its start, for the settings that they read here. */
export function readRunRules(conversationSettings: Record<string, unknown>): RunRules {
  const settings = Rules.parse(conversationSettings);
  const { security_analyzer, max_iterations, max_budget_per_run } = settings;
  const analyzer = ANALYZERS[security_analyzer ?? ""];
  return {
    confirmation_policy: !settings.confirmation_mode
      ? { kind: "NeverConfirm" }
      : security_analyzer === "llm"
        ? { kind: "ConfirmRisky", threshold: "HIGH", confirm_unknown: true }
        : { kind: "AlwaysConfirm" },
    security_analyzer: analyzer ? { kind: analyzer } : undefined,
    max_iterations,
    max_budget_per_run,
  };
}
