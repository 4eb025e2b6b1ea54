import { realpathSync } from "node:fs";
import { resolve, sep } from "node:path";
import type { SecurityRisk, ToolRecord } from "@velquin/agent-server-client";
import { mapTexts } from "../../../server-kit/src/json/map-texts.ts";
import { AUTOMATION_KEY } from "../../../server-kit/src/secrets/stack-keys.ts";
import type { AgentSession } from "./agent-session.ts";
import { withoutWrittenTexts } from "./without-written-texts.ts";

/**
 * Commands that destroy what cannot be brought back, or that reach beyond the workspace. A second
 * pattern has to follow in the same line: as one pattern, both would be tried at every pair of
 * places, which takes a long command seconds.
 */
const DANGEROUS_COMMANDS: [RegExp, RegExp?][] = [
  [/\brm\s+(-\S+\s+){0,9}-(\w*[rf]|-recursive|-force)/],
  [/\b(sudo|doas|mkfs(\.\w+)?|killall)\s/],
  // These words stand in the messages of commits, too.
  [/\b(dd\s+\w+=|su\s+(\w+\s+)?-|shutdown\s+(-|now\b))/],
  [/(^|[;&|])[ \t]*(su|shutdown|reboot)\b/m],
  // Also behind options of git itself. What is pushed may be an automation, which asks nobody.
  [
    /\bgit(\s+(-[Cc]|--(git-dir|work-tree|namespace))\s+("[^"]*"|'[^']*'|\S+)|\s+-\S+){0,9}\s+push\b(?!-)/,
  ],
  [/\bgit\s+(reset\s+--hard|clean\s+-\w*f)/],
  [/\b(chmod|chown)\s+-\w*R/],
  [/\b(curl|wget)\b/, /\|&?\s*((sudo|env|exec)\s+)?([\w./-]*\/)?(ba|da|k|z)?sh\b(?!-)/],
  [/\b(eval|source|(ba|da|k|z)?sh(\s+-\w+)?)\s+["']?[<$]\(\s*(curl|wget)\b/],
  [/>\s*\/(etc|dev(?!\/(null|stdout|stderr|tty|fd|shm)\b))\//],
];

export function isDangerous(command: string): boolean {
  return DANGEROUS_COMMANDS.some(([first, second]) =>
    second
      ? command
          // After a backslash or a pipe the command goes on.
          .split(/(?<![\\|])\n/)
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

function isViewInside(place: Place, { kind, command, path }: ToolRecord): boolean {
  if (kind !== "FileEditorAction" || command !== "view" || typeof path !== "string") return false;
  if (isOutside(place, path)) return false;
  const { workingDirectory, notedProject } = place;
  try {
    const real = {
      workingDirectory: realpathSync(workingDirectory),
      notedProject: notedProject && realpathSync(notedProject),
    };
    return !isOutside(real, realpathSync(resolve(workingDirectory, path)));
  } catch {
    // What isn't there shows nothing.
    return true;
  }
}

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
  // Whoever names the key gets it, wherever the name stands.
  if (texts.some((text) => text.includes(AUTOMATION_KEY))) return "HIGH";
  const done = isForeign ? texts : texts.map(withoutWrittenTexts);
  if (done.some((text) => isDangerous(text) || session.keyPlaces.test(text))) return "HIGH";
  if (analyzer === "LLMSecurityAnalyzer") {
    return statedByModel ?? (isViewInside(session, action) ? "LOW" : "UNKNOWN");
  }
  // Patterns know commands, not what a tool from elsewhere does.
  return isForeign ? "UNKNOWN" : "LOW";
}

export function needsConfirmation(request: AgentSession["request"], risk: SecurityRisk): boolean {
  const policy = request.confirmation_policy;
  if (policy.kind !== "ConfirmRisky") return policy.kind === "AlwaysConfirm";
  return risk === "HIGH" || (risk === "UNKNOWN" && policy.confirm_unknown);
}
