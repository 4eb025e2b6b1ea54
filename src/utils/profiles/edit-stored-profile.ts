import type { AgentProfile, AgentProfileDraft } from "@velquin/agent-server-client";

/**
 * The whole record that saves an edit of an agent of the same kind. A save replaces what is stored, so
 * what the edit doesn't name comes along.
 */
export function editStoredProfile(
  stored: AgentProfile | AgentProfileDraft,
  edited: Partial<AgentProfileDraft>,
): AgentProfileDraft {
  const { id: _id, name: _name, revision: _revision, ...fields } = stored;
  return { ...fields, ...edited } as AgentProfileDraft;
}
