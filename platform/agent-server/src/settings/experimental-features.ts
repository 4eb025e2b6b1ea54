/*
 * Holds the experimental features with their defaults and lays the user's switches over them. Only
 * a switch that was never set falls back to the default, so a stored false counts as a choice.
 * Switches for keys that aren't listed don't show up.
 */
import type { ExperimentalFeature } from "@velquin/agent-server-client";

/** What the user has chosen, by key. */
type Switches = Record<string, boolean>;

/**
 * Stands outside the list so that `hasProjects` and the list share one default.
 */
const projects: ExperimentalFeature = {
  key: "projects",
  label: "Projects",
  description: "Group conversations into projects led by a coordinator conversation.",
  enabled: true,
};

export const hasProjects = (switches: Switches): boolean => switches.projects ?? projects.enabled;

/** What the user can switch on and off. What this server can't do is not on the list. */
export function listExperimentalFeatures(switches: Switches): ExperimentalFeature[] {
  const features: ExperimentalFeature[] = [
    projects,
    {
      key: "marketplace",
      label: "Marketplace",
      description: "Shows the Marketplace under Customize.",
      enabled: true,
    },
    {
      key: "conversation_reactions",
      label: "Conversation reactions",
      description: "The agent and you can react to messages with an emoji.",
      enabled: false,
    },
    {
      key: "factories",
      label: "Factories",
      description: "Group automations into factories.",
      enabled: false,
    },
    {
      key: "conversation_mentions",
      label: "Conversation mentions",
      description: "Type # in the message box to link another conversation.",
      enabled: false,
    },
    {
      key: "ask_user",
      label: "Decision cards",
      description: "Answer the agent's questions with a click on one of its options.",
      enabled: true,
    },
  ];
  // Gives copies, because `projects` is shared between calls: writing a choice into it would
  // change the default for later ones.
  return features.map((feature) => ({
    ...feature,
    enabled: switches[feature.key] ?? feature.enabled,
  }));
}
