import type { ExperimentalFeature } from "@velquin/agent-server-client";

/** What the user can switch on and off. What this server can't do is not on the list. */
export function listExperimentalFeatures(
  switched: Record<string, boolean>,
  projectsEnabled: boolean,
): ExperimentalFeature[] {
  const features: ExperimentalFeature[] = [
    {
      key: "conversation_reactions",
      label: "Conversation reactions",
      description: "The agent and you can react to messages with an emoji.",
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
  if (projectsEnabled) {
    features.unshift({
      key: "projects",
      label: "Projects",
      description: "Group conversations into projects led by a coordinator conversation.",
      enabled: true,
    });
  }
  return features.map((feature) => ({
    ...feature,
    enabled: switched[feature.key] ?? feature.enabled,
  }));
}
