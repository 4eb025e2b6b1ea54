import { resolve, sep } from "node:path";
import type { SecurityRisk, ToolRecord } from "@velquin/agent-server-client";
import { mapTexts } from "../settings/map-texts.ts";
import type { AgentSession } from "./agent-session.ts";

/**
 * Commands that destroy what cannot be brought back, or that reach beyond the workspace. A second
 * pattern has to follow in the same line: as one pattern, both would be tried at every pair of
 * places, which takes a long command seconds.
 */
const DANGEROUS_COMMANDS: [RegExp, RegExp?][] = [
  [/\brm\s+-\w*[rf]/],
  [/\b(sudo|su|doas|dd|mkfs(\.\w+)?|shutdown|reboot|killall)\s/],
  [/\bgit\s+push\s/, /--force|-f\b/],
  [/\bgit\s+(reset\s+--hard|clean\s+-\w*f)/],
  [/\b(chmod|chown)\s+-\w*R/],
  [/\b(curl|wget)\b/, /\|\s*\w*sh\b/],
  [/>\s*\/(etc|dev(?!\/(null|stdout|stderr|tty)\b))\//],
];

export function isDangerous(command: string): boolean {
  return DANGEROUS_COMMANDS.some(([first, second]) =>
    second
      ? command
          .split("\n")
          .some((line) => second.test(line.slice(first.exec(line)?.index ?? Infinity)))
      : first.test(command),
  );
}

function textsIn(value: unknown): string[] {
  const texts: string[] = [];
  mapTexts(value, (text) => {
    texts.push(text);
    return text;
  });
  return texts;
}

type Place = Pick<AgentSession, "workingDirectory" | "notedProject">;

export const isOutside = ({ workingDirectory, notedProject }: Place, path: string): boolean =>
  ![workingDirectory, notedProject ?? workingDirectory].some((folder) =>
    (resolve(workingDirectory, path) + sep).startsWith(resolve(folder) + sep),
  );

const changesOutside = (place: Place, { command, path }: Record<string, unknown>) =>
  typeof path === "string" && command !== "view" && isOutside(place, path);

/**
 * The risk of an action as the analyzer of the conversation sees it. A model may have been talked into
 * harm by what it has read, so its word counts only where nothing else speaks of danger.
 */
export function assessRisk(
  session: Place & Pick<AgentSession, "request" | "keyPlaces">,
  action: ToolRecord,
  statedByModel: SecurityRisk | undefined,
): SecurityRisk {
  const { request } = session;
  const analyzer = "agent" in request ? undefined : request.security_analyzer?.kind;
  if (!analyzer) return "UNKNOWN";
  if (changesOutside(session, action)) return "HIGH";
  const isForeign = action.kind === "MCPToolAction";
  const texts = isForeign ? textsIn(action.data) : textsIn(action.command);
  if (texts.some((text) => isDangerous(text) || session.keyPlaces.test(text))) return "HIGH";
  if (analyzer === "LLMSecurityAnalyzer") return statedByModel ?? "UNKNOWN";
  // Patterns know commands, not what a tool from elsewhere does.
  return isForeign ? "UNKNOWN" : "LOW";
}

export function needsConfirmation(request: AgentSession["request"], risk: SecurityRisk): boolean {
  const policy = request.confirmation_policy;
  if (policy.kind !== "ConfirmRisky") return policy.kind === "AlwaysConfirm";
  return risk === "HIGH" || (risk === "UNKNOWN" && policy.confirm_unknown);
}
