/*
 * Builds the capabilities object that the mocked automation service answers with. It starts from
 * the supported example in the extensions contract, then widens it with two self-hosted sources
 * that the example is extended by. The table of their event types is a separate export and is
 * spread into the result, so the source names there must match the ones added to the source list.
 */
import { AUTOMATION_CAPABILITIES_CONTRACT } from "@velquin/extensions/automations";
import type {
  AutomationCapabilities,
  AutomationEventOption,
} from "#/types/automation-capabilities.ts";

const event = (key: string, label: string, group: string): AutomationEventOption => ({
  key,
  label,
  group,
  kind: "event",
});

/**
 * Adds an optional lower bound for cron intervals to the contract's type, at both levels optional,
 * so a reader has to cope with its absence.
 */
type Capabilities = AutomationCapabilities & {
  triggers: { cron?: { minIntervalSeconds?: number } };
};

/** What a deployment that supports everything answers. */
const SAMPLE = (
  AUTOMATION_CAPABILITIES_CONTRACT as { responses: { supported: { body: Capabilities } } }
).responses.supported.body;

export const DATA_CENTER_EVENT_TYPES = {
  bitbucket_data_center: [
    "pr:comment:added",
    "pr:comment:deleted",
    "pr:comment:edited",
    "pr:declined",
    "pr:deleted",
    "pr:from_ref_updated",
    "pr:merged",
    "pr:modified",
    "pr:opened",
    "pr:reviewer:approved",
    "pr:reviewer:needs_work",
    "pr:reviewer:unapproved",
    "repo:comment:added",
    "repo:comment:deleted",
    "repo:comment:edited",
    "repo:refs_changed",
  ],
  jira_dc: [
    "comment_created",
    "comment_deleted",
    "comment_updated",
    "jira:issue_created",
    "jira:issue_deleted",
    "jira:issue_updated",
  ],
};

/**
 * The sample is spread first, so the keys below replace its values, and the lists are rebuilt as
 * new arrays so that the shared contract object stays unchanged. The options name just a few of
 * the event types; the wildcard entry is written out because the helper can only make entries of
 * kind "event".
 */
export const MOCK_AUTOMATION_CAPABILITIES: Capabilities = {
  ...SAMPLE,
  features: [...SAMPLE.features, "automationDrafts", "repoUpdate"],
  repoProviders: ["bitbucket", "github", "gitlab"],
  eventSources: [...SAMPLE.eventSources, "bitbucket_data_center", "jira_dc"].toSorted(),
  eventTypesBySource: { github: SAMPLE.eventTypes, ...DATA_CENTER_EVENT_TYPES },
  eventOptionsBySource: {
    github: [
      event("issue_comment.created", "Issue or pull request comment added", "Comments"),
      event("issues.opened", "Issue opened", "Issues"),
      event("pull_request.opened", "Pull request opened", "Pull requests"),
      event("pull_request.synchronize", "Pull request commits updated", "Pull requests"),
      {
        key: "pull_request.*",
        label: "Pull requests — all actions",
        group: "Pull requests",
        kind: "pattern",
      },
    ],
    bitbucket_data_center: [
      event("pr:opened", "Pull request opened", "Pull requests"),
      event("pr:comment:added", "Pull request comment added", "Comments"),
    ],
    jira_dc: [
      event("comment_created", "Issue comment added", "Comments"),
      event("jira:issue_created", "Issue created", "Issues"),
    ],
  },
};
