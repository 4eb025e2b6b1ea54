/** The agent server makes these for a project's coordinator and its workers, and finds them by name. */
const PROJECT_AGENT_PROFILE_NAMES = ["project-coordinator", "project-worker"];

/** Whether projects keep the agent profile for themselves, where they are switched on. */
export const isProjectAgentProfileName = (name: string): boolean =>
  PROJECT_AGENT_PROFILE_NAMES.includes(name);
