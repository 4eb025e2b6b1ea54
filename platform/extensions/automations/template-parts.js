/**
 * Supplies form fields and a diagram builder for automation templates. The constant fields are
 * shared objects, so changing one in place would change it for its other users.
 */
export const model = {
  type: "llm-profile",
  label: "LLM profile",
  help: "Empty uses the active profile.",
  required: false,
};

export const githubRepository = {
  type: "repo-picker",
  provider: "github",
  label: "Repository",
  help: "The repository to watch.",
  required: true,
  constraints: { format: "safeExpressionLiteral" },
};

export const onSchedule = (schedule) => ({
  cron: {
    schedule: {
      type: "cron",
      label: "Schedule",
      help: "Minute, hour, day of the month, month and day of the week.",
      required: true,
      default: schedule,
    },
    timezone: {
      type: "timezone",
      label: "Time zone",
      help: "Zone of the schedule.",
      required: true,
      default: "UTC",
    },
  },
});

export const eventType = (help, event) => ({
  type: "event-type",
  label: "Event",
  help,
  required: true,
  default: event,
});

/**
 * The trigger is node S0, so a step's index is also the number of the node before it: the first
 * step yields `S0 --> S1`. Texts are put between double quotes unescaped.
 */
export const flow = (trigger, ...steps) =>
  [
    `flowchart LR\n  S0(["${trigger}"])`,
    ...steps.map((step, index) => `S${index} --> S${index + 1}["${step}"]`),
  ].join("\n  ");
