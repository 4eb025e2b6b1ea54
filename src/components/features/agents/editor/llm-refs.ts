import type { AgentProfileDraft } from "@velquin/agent-server-client";

/** The LLM profiles that conversations with an agent may switch to. */
export type LlmRefs = "all" | string[];

/**
 * The names of the LLM profiles that there are, in the order in which they are listed. Absent when
 * nobody knows: then no name is taken for a deleted one.
 */
type LlmNames = string[] | undefined;

/** Each name once: first those that are LLM profiles, in their order. */
export function orderLlmRefs(refs: string[], names: LlmNames = []): string[] {
  const known = names.filter((name) => refs.includes(name));
  return [...new Set([...known, ...refs])].filter(Boolean);
}

/** The LLM profile with which conversations start; empty when there is none to choose from. */
export function resolveDefaultLlmRef(
  refs: LlmRefs,
  preferred: string,
  names: LlmNames = [],
): string {
  const choices = refs === "all" ? names : orderLlmRefs(refs, names);
  return choices.includes(preferred) ? preferred : (choices[0] ?? preferred);
}

export function withDefaultLlmRef(refs: LlmRefs, defaultRef: string, names: LlmNames): LlmRefs {
  return refs === "all" ? refs : orderLlmRefs([...refs, defaultRef], names);
}

export function sameLlmRefs(one: LlmRefs, other: LlmRefs): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}

/** Where an editor begins: what the profile allows, without the names that are gone. */
export function initialAvailableLlmRefs(
  profile: AgentProfileDraft | null,
  selected: string,
  names: LlmNames,
): LlmRefs {
  const refs = profile?.agent_kind === "velquin" ? profile.available_llm_profile_refs : undefined;
  if (refs === "all") return refs;
  const existing = (refs ?? []).filter((ref) => names?.includes(ref) ?? true);
  return orderLlmRefs([...existing, selected], names);
}
