/** What a deployment of the automation backend can do. */
export type AutomationCapabilities = {
  /** False while it can't take automations yet. */
  ready: boolean;
  features: string[];
  triggerKinds: ("cron" | "event")[];
  eventSources: string[];
  /** Those of "github", from deployments that know no other source. */
  eventTypes: string[];
  eventTypesBySource?: Record<string, string[]>;
  eventOptionsBySource?: Record<string, AutomationEventOption[]>;
  /** Git hosts that a run can clone from. */
  repoProviders: string[];
  triggers: { cron?: { timezones: string[] } };
};

export type AutomationEventOption = {
  key: string;
  label: string;
  group: string;
  kind: "event" | "pattern";
};
