/*
 * Adds the agent profiles that the stored settings lack: "default" when there are none at all, and
 * the two project profiles when projects are known and turned on. It can be called again at any
 * time, since names that exist are left alone.
 */
import { randomUUID } from "node:crypto";
import type { StateFile } from "../../../server-kit/src/files/state-file.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import { agentProfileSchema } from "./agent-profile-schema.ts";
import { hasProjects } from "./experimental-features.ts";
import { isKeySet } from "./llm-profiles.ts";
import type { StoredSettings } from "./stored-settings.ts";

/** The agent profiles that projects find by their names. */
export const projectProfiles = {
  coordinator: "project-coordinator",
  worker: "project-worker",
} as const;

/** Makes the agent profiles that nobody can do without. */
export function addMissingProfiles(
  settings: StateFile<StoredSettings>,
  secrets: SecretBox,
  knowsProjects = true,
): void {
  const findMissing = ({ agent_profiles, experimental_features }: StoredSettings): string[] => {
    const needed = [
      ...(agent_profiles.length === 0 ? ["default"] : []),
      ...(knowsProjects && hasProjects(experimental_features)
        ? Object.values(projectProfiles)
        : []),
    ];
    return needed.filter((name) => !agent_profiles.some((profile) => profile.name === name));
  };
  // Reads first so that nothing is written when nothing is missing. The list is then worked out
  // again inside the update, from the state that is really changed.
  if (findMissing(settings.read()).length === 0) return;
  settings.update((state) => {
    const missing = findMissing(state);
    const { llm } = state.agent_settings;
    // Settings with a key or base URL but no LLM profile have their model kept as the profile
    // "default", the name that new agent profiles refer to when no LLM profile is active.
    const hasOldModel = state.llm_profiles.length === 0 && (isKeySet(llm, secrets) || llm.base_url);
    if (missing.includes("default") && hasOldModel) {
      state.llm_profiles.push({ name: "default", config: llm });
    }
    for (const name of missing) {
      const profile = agentProfileSchema.parse({
        id: randomUUID(),
        name,
        revision: 1,
        agent_kind: "velquin",
        llm_profile_ref: state.active_llm_profile ?? "default",
      });
      state.agent_profiles.push(profile);
      if (name === "default") state.active_agent_profile_id = profile.id;
    }
  });
}
