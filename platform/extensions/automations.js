export { default as AUTOMATION_CATALOG } from "./automations.json" with { type: "json" };
export { AUTOMATION_INTERFACE } from "./automations/interface.js";
export { AUTOMATION_BUNDLE_FILES } from "./generated/automation-bundle-files.js";

/** What a deployment that supports everything answers about itself. */
export const AUTOMATION_CAPABILITIES_CONTRACT = {
  responses: {
    supported: {
      status: 200,
      body: {
        ready: true,
        features: [
          "promptAutomations",
          "pluginAutomations",
          "bundleAutomations",
          "kvStore",
          "factories",
          "pluginConfigUpdate",
          "agentProfiles",
          "presetAgentProfiles",
        ],
        triggerKinds: ["cron", "event"],
        eventSources: ["github", "slack"],
        eventTypes: [
          "issue_comment.created",
          "issues.opened",
          "issues.labeled",
          "pull_request.opened",
          "pull_request.synchronize",
          "push",
          "release.published",
          "workflow_run.completed",
        ],
        repoProviders: ["github", "gitlab", "bitbucket"],
        triggers: {
          cron: {
            timezones: [
              "UTC",
              "America/New_York",
              "America/Los_Angeles",
              "Europe/London",
              "Europe/Berlin",
              "Asia/Tokyo",
            ],
            minIntervalSeconds: 300,
          },
        },
      },
    },
  },
};
