import type { AgentProfile } from "@velquin/agent-server-client";
import { projectProfiles } from "./add-missing-profiles.ts";
import type { StoredSettings } from "./stored-settings.ts";

/**
 * The profile as its agent works: until the user changes it, who coordinates a project works as the
 * active agent does.
 */
export function asActiveAgent(state: StoredSettings, profile: AgentProfile): AgentProfile {
  const { id, name, revision } = profile;
  const active = state.agent_profiles.find((other) => other.id === state.active_agent_profile_id);
  const isUntouched = name === projectProfiles.coordinator && revision === 1;
  // An agent of another kind would lack the tools for it.
  if (!isUntouched || active?.agent_kind !== "velquin") return profile;
  // "default" is whatever model the user has chosen last.
  const chosenModel = active.name === "default" ? state.active_llm_profile : null;
  return {
    ...active,
    id,
    name,
    revision,
    llm_profile_ref: chosenModel ?? active.llm_profile_ref,
  };
}
