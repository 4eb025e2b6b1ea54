import type { AgentProfileDraft } from "@velquin/agent-server-client";
import { DEFAULT_ENABLED_SKILL_NAMES } from "@velquin/extensions/skills";

/**
 * The whole record that saves an edit. A save replaces what is stored, so what the edit doesn't name
 * comes along. An agent of another kind starts anew: backends refuse a mixture.
 */
export function mergeAgentProfileSaveInput(
  stored: AgentProfileDraft | null | undefined,
  edited: AgentProfileDraft,
): AgentProfileDraft {
  if (stored?.agent_kind === edited.agent_kind) {
    const { id: _id, name: _name, revision: _revision, ...fields } = stored;
    return { ...fields, ...edited } as AgentProfileDraft;
  }
  // Backends would switch on every skill that there is.
  return edited.agent_kind === "velquin" && edited.public_skills === undefined
    ? { ...edited, public_skills: [...DEFAULT_ENABLED_SKILL_NAMES] }
    : edited;
}
