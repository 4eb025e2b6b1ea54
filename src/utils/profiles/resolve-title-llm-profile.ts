import type { LlmProfileList } from "@velquin/agent-server-client";

/**
 * The LLM profile that names conversations: the user's choice, else the one that the agent runs on,
 * else the active one. A name that is no longer in the list counts as none.
 */
export function resolveTitleLlmProfile(
  preference: string | null | undefined,
  list: LlmProfileList | null | undefined,
  agentLlmProfile: string | null | undefined,
): string | undefined {
  const candidates = [preference, agentLlmProfile, list?.active_profile];
  const names = new Set(list?.profiles.map(({ name }) => name));
  return candidates.find((name) => typeof name === "string" && names.has(name)) ?? undefined;
}
