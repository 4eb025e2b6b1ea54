import { TIME_ZONES } from "./schedule.ts";
import type { Store } from "./store/open-store.ts";

/** What can be set up here. Events come from the sources that the owner has set up. */
export const capabilitiesOf = (store: Store) => ({
  ready: true,
  features: [
    "promptAutomations",
    "pluginAutomations",
    "bundleAutomations",
    "factories",
    "kvStore",
    "agentProfiles",
    "presetAgentProfiles",
    "automationDrafts",
    "repoUpdate",
    "pluginConfigUpdate",
  ],
  triggerKinds: ["cron", "event"],
  eventSources: store.webhooks.enabledSources(),
  eventTypes: [],
  eventTypesBySource: {},
  repoProviders: ["bitbucket", "github", "gitlab"],
  triggers: { cron: { timezones: TIME_ZONES, minIntervalSeconds: 60 } },
});
