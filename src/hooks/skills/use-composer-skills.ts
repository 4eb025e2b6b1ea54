import type { SkillRecord } from "@velquin/agent-server-client";

/** What the agent of the open conversation, or of the next one, knows. */
export function useComposerSkills(): { skills: SkillRecord[]; isLoading: boolean } {
  return { skills: [], isLoading: false };
}
