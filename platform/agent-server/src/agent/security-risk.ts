import type { SecurityRisk, ToolRecord } from "@velquin/agent-server-client";
import type { AgentSession } from "./agent-session.ts";

/** Commands that destroy what cannot be brought back, or that reach beyond the workspace. */
const DANGEROUS_COMMAND = new RegExp(
  [
    /\brm\s+-\w*[rf]/,
    /\b(sudo|su|doas|dd|mkfs\S*|shutdown|reboot|killall)\s/,
    /\bgit\s+(push\s.*(--force|-f\b)|reset\s+--hard|clean\s+-\w*f)/,
    /\b(chmod|chown)\s+-\w*R/,
    /\b(curl|wget)\b.*\|\s*\w*sh\b/,
    />\s*\/(dev|etc)\//,
  ]
    .map((pattern) => pattern.source)
    .join("|"),
);

export function riskByPattern({ command }: Record<string, unknown>): SecurityRisk {
  return typeof command === "string" && DANGEROUS_COMMAND.test(command) ? "HIGH" : "LOW";
}

/** The risk of an action as the analyzer of the conversation sees it. */
export function assessRisk(
  request: AgentSession["request"],
  action: ToolRecord,
  statedByModel: SecurityRisk | undefined,
): SecurityRisk {
  const analyzer = "agent" in request ? undefined : request.security_analyzer?.kind;
  if (!analyzer) return "UNKNOWN";
  return analyzer === "LLMSecurityAnalyzer" ? (statedByModel ?? "UNKNOWN") : riskByPattern(action);
}

export function needsConfirmation(request: AgentSession["request"], risk: SecurityRisk): boolean {
  const policy = request.confirmation_policy;
  if (policy.kind !== "ConfirmRisky") return policy.kind === "AlwaysConfirm";
  return risk === "HIGH" || (risk === "UNKNOWN" && policy.confirm_unknown);
}
