import type { AgentProfileDraft } from "@velquin/agent-server-client";
import { DEFAULT_ENABLED_SKILL_NAMES } from "@velquin/extensions/skills";
import { editStoredProfile } from "./edit-stored-profile.ts";

/** The record that saves an edit. An agent of another kind starts anew: backends refuse a mixture. */
export function mergeAgentProfileSaveInput(
  stored: AgentProfileDraft | null | undefined,
  edited: AgentProfileDraft,
): AgentProfileDraft {
  if (stored?.agent_kind === edited.agent_kind) return editStoredProfile(stored, edited);
  // Backends would switch on every skill that there is.
  return edited.agent_kind === "velquin" && edited.public_skills === undefined
    ? { ...edited, public_skills: [...DEFAULT_ENABLED_SKILL_NAMES] }
    : edited;
}
