import { KNOWN_AGENTS, type KnownAgent } from "./agent-table.ts";

/** How an agent is described in a profile, and in a request for its models. */
export type AgentChoice = {
  acp_server: string;
  /** One command line, or its words; null stands for the agent's own command. */
  acp_command?: string | string[] | null;
  acp_args?: string[] | null;
};

export type AgentLaunch = { name: string; command: string[]; known: KnownAgent | null };

export function launchOf({ acp_server, acp_command, acp_args }: AgentChoice): AgentLaunch {
  const known = KNOWN_AGENTS.get(acp_server) ?? null;
  const chosen = typeof acp_command === "string" ? splitCommandLine(acp_command) : acp_command;
  const command = [...(chosen?.length ? chosen : (known?.command ?? [])), ...(acp_args ?? [])];
  return { name: known?.name ?? "The agent", command, known };
}

/** A stretch of a word: in single quotes, in double quotes, or bare. The last quote may be missing. */
const STRETCH = /'([^']*)'?|"((?:\\["\\]|[^"])*)"?|((?:\\[^]|[^ \t\n\r'"])+)/y;

/** The words of a command line. No shell ever reads it, so nothing in it is expanded. */
export function splitCommandLine(line: string): string[] {
  const words: string[] = [];
  let word: string | null = null;
  STRETCH.lastIndex = 0;
  for (let at = 0; at < line.length; at = STRETCH.lastIndex) {
    const [stretch, single, double = "", bare = ""] = STRETCH.exec(line) ?? [];
    if (stretch) {
      const text = double.replace(/\\(["\\])/g, "$1") + bare.replace(/\\([^])/g, "$1");
      word = (word ?? "") + (single ?? text);
      continue;
    }
    if (word !== null) words.push(word);
    word = null;
    STRETCH.lastIndex = at + 1;
  }
  return word === null ? words : [...words, word];
}
