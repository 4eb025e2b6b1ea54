import type { AgentProfile } from "@velquin/agent-server-client";
import { projectProfiles } from "./add-missing-profiles.ts";
import type { StoredSettings } from "./stored-settings.ts";

/**
 * The profile as its agent works. Until the user changes them, those of projects follow what the user
 * has chosen: who coordinates works as the active agent does, the others use the chosen model.
 */
export function asProjectAgent(state: StoredSettings, profile: AgentProfile): AgentProfile {
  const { id, name, revision } = profile;
  const isOfProjects = Object.values<string>(projectProfiles).includes(name);
  if (!isOfProjects || revision !== 1 || profile.agent_kind !== "velquin") return profile;
  const active = state.agent_profiles.find((other) => other.id === state.active_agent_profile_id);
  // An agent of another kind would lack the tools for it.
  const isLikeActive = name === projectProfiles.coordinator && active?.agent_kind === "velquin";
  const example = isLikeActive ? active : profile;
  const isModelChosen = !isLikeActive || active.name === "default";
  const chosenModel = isModelChosen ? state.active_llm_profile : null;
  return {
    ...example,
    id,
    name,
    revision,
    llm_profile_ref: chosenModel ?? example.llm_profile_ref,
  };
}
