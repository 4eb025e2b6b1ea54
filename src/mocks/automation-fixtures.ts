/*
 * Supplies the sample automations and their run histories. Rows written with ages in days are
 * turned into full records, and small builders turn days or minutes into runs with real
 * timestamps, measured from one moment taken when the module loads. Records and histories are tied
 * together only by ids made from the row number, so the order of the rows matters. A separate
 * builder makes the pending run that a dispatch returns, stamped with the time of the call.
 */
import type {
  Automation,
  AutomationRun,
  AutomationRunStatus,
  AutomationTrigger,
  EventTrigger,
} from "#/types/automation.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";

/**
 * Milliseconds in 24 hours.
 */
const DAY = 86_400_000;
/**
 * Read once, so that the ages below are measured from the same moment and keep their distances
 * from each other however long the page stays open.
 */
const loadedAt = Date.now();

const toTime = (milliseconds: number) => new Date(milliseconds).toISOString();
/**
 * For example, 14 gives the moment exactly two weeks of 24 hours before the load, with the same
 * minutes and seconds.
 */
const daysAgo = (days: number) => toTime(loadedAt - days * DAY);

/** By the clock of whoever looks. */
const daysAgoAt = (days: number, hour: number) =>
  new Date(loadedAt - days * DAY).setHours(hour, 0, 0, 0);

/**
 * The readable text is passed in by hand and not derived from the schedule, so a change to one
 * does not carry over to the other.
 */
const cron = (schedule: string, schedule_human: string): AutomationTrigger => ({
  type: "cron",
  schedule,
  schedule_human,
});
/**
 * The filter is an expression kept as text; nothing here evaluates it.
 */
const onGitHub = (on: string, filter: string): EventTrigger => ({
  type: "event",
  source: "github",
  on,
  filter,
});

/**
 * The rows leave out what is worked out later: the id comes from the position, and the two ages
 * become timestamps. Both ages are removed again before a record is built.
 */
const ROWS: (Omit<Automation, "id" | "created_at"> & {
  createdDaysAgo: number;
  /**
   * Null means never triggered, while 0 means triggered at the moment of loading.
   */
  triggeredDaysAgo: number | null;
})[] = [
  {
    name: "PR Triage Digest",
    prompt: "Sort the open pull requests by urgency. Post a digest of them.",
    tags: ["software-factory"],
    trigger: cron("0 9 * * 1-5", "Weekdays at 09:00"),
    enabled: true,
    repository: "acme/frontend-app",
    branch: "main",
    model: "triage-fast",
    timeout: 600,
    createdDaysAgo: 90,
    triggeredDaysAgo: 0,
    plugins: ["GitHub", "Slack", "Linear"],
    notification: "Slack digest to #eng-reviews",
    timezone: "America/Los_Angeles",
    keep_alive: false,
  },
  {
    name: "Nightly Security Pass",
    prompt: "Look for known weaknesses in the dependencies and in yesterday's changes.",
    tags: [],
    trigger: cron("30 1 * * *", "Daily at 01:30"),
    enabled: true,
    repository: "acme/backend-api",
    branch: "main",
    model: "security-careful",
    timeout: 900,
    createdDaysAgo: 60,
    triggeredDaysAgo: 0,
    plugins: ["GitHub"],
    notification: "Email to security@example.com",
    timezone: "UTC",
  },
  {
    name: "Docs Sync on Push",
    prompt: "Bring the documentation in line with what was pushed.",
    tags: [],
    trigger: cron("*/5 * * * *", "Runs on every push"),
    enabled: true,
    repository: "acme/docs",
    branch: "main",
    model: "docs-fast",
    createdDaysAgo: 45,
    triggeredDaysAgo: 1,
    plugins: ["GitHub", "Slack"],
    notification: "Slack to #docs-updates",
    timezone: "America/New_York",
  },
  {
    name: "Release Readiness Review",
    prompt: "Check whether the release branch is ready. List what is missing.",
    tags: [],
    trigger: cron("0 11 * * 5", "Fridays at 11:00"),
    enabled: false,
    repository: "acme/realtime-service",
    branch: "release",
    model: "release-review",
    createdDaysAgo: 80,
    triggeredDaysAgo: 14,
    plugins: ["GitHub", "Linear"],
    notification: "Slack to #releases",
    timezone: "America/Chicago",
  },
  {
    name: "Incident Webhook Summary",
    prompt: "Sum up the incident and what was done about it.",
    tags: [],
    trigger: cron("0 */2 * * *", "On incident webhook"),
    enabled: false,
    repository: "acme/incident-service",
    branch: "main",
    model: "incident-summary",
    createdDaysAgo: 30,
    triggeredDaysAgo: null,
    plugins: ["Slack"],
    notification: "Slack to #oncall",
    timezone: "UTC",
  },
  {
    name: "PR Review on Open",
    prompt: "Review the pull request that was opened. Comment on what should change.",
    tags: ["software-factory", "code-review"],
    trigger: onGitHub("pull_request.opened", "repository.full_name == 'acme/frontend-app'"),
    enabled: true,
    repository: "acme/frontend-app",
    branch: "main",
    model: "review-fast",
    timeout: 1800,
    createdDaysAgo: 15,
    triggeredDaysAgo: 0,
    plugins: ["GitHub"],
    notification: "GitHub PR comment",
    keep_alive: true,
    preset_metadata: { template: { id: "github-pr-reviewer", version: "1.0.0", config: {} } },
  },
  {
    name: "Release Notes Generator",
    prompt: "Write release notes from the changes since the last release.",
    tags: [],
    trigger: onGitHub("release.published", "glob(release.tag_name, 'v*') && !release.prerelease"),
    enabled: true,
    repository: "acme/backend-api",
    branch: "main",
    model: "docs-fast",
    createdDaysAgo: 10,
    triggeredDaysAgo: 3,
    plugins: ["GitHub"],
    notification: "GitHub release body update",
  },
];

/**
 * Row 1 gives an id ending in 001. The fixed part leaves room for one digit, so a row number of 10
 * or more would make the last group longer than the twelve characters of a UUID.
 */
const idOf = (row: number) => `a1000000-0000-0000-0000-00000000000${row}`;

/**
 * Ids count from 1 in row order. A row inserted in the middle would shift the ids after it and so
 * attach the run lists below to other automations; appending at the end avoids that. The trigger
 * age is compared with null because 0 is a valid age that a truthiness test would drop.
 */
export const MOCK_AUTOMATIONS = ROWS.map(
  ({ createdDaysAgo, triggeredDaysAgo, ...automation }, index): Automation => ({
    id: idOf(index + 1),
    ...automation,
    created_at: daysAgo(createdDaysAgo),
    updated_at: toTime(loadedAt),
    last_triggered_at: triggeredDaysAgo === null ? null : daysAgo(triggeredDaysAgo),
  }),
);

/**
 * The hour is read only for finished runs; active ones are placed by minutes before the load
 * instead.
 */
type RunDetails = { hour?: number; hasConversation?: boolean; phase?: string };

/**
 * Shared by finished and active runs. Without a conversation both the conversation id and the
 * command id are null, otherwise both derive from the run id, as in conv-r1-01 and cmd-r1-01. The
 * error text appears for FAILED only. A missing phase leaves the key out altogether, since
 * spreading undefined adds nothing, whereas a pending run from a dispatch carries it as null.
 */
const createRun = (
  id: string,
  status: AutomationRunStatus,
  startedAt: number,
  completedAt: number | null,
  { hasConversation = true, phase }: RunDetails,
): AutomationRun => ({
  id,
  status,
  conversation_id: hasConversation ? `conv-${id}` : null,
  bash_command_id: hasConversation ? `cmd-${id}` : null,
  error_detail: status === "FAILED" ? "Process exited with code 1" : null,
  started_at: toTime(startedAt),
  completed_at: completedAt === null ? null : toTime(completedAt),
  ...(phase && { current_phase: phase }),
});

/**
 * Places a run on a past day at a full local hour and lets it last two minutes. With 1 day and
 * hour 1 it runs from 01:00 to 01:02 yesterday on the viewer's clock; without an hour it starts at
 * 09:00.
 */
const finishedRun = (
  id: string,
  status: AutomationRunStatus,
  days: number,
  details: RunDetails = {},
) => {
  // The fallback applies only when the hour is missing, so an hour of 0 would still mean midnight.
  const startedAt = daysAgoAt(days, details.hour ?? 9);
  return createRun(id, status, startedAt, startedAt + 120_000, details);
};

/**
 * Starts the given number of minutes before the load and has no completion time, so 52 minutes
 * stays a run begun 52 minutes before loading, whatever the hour of the day.
 */
const activeRun = (
  id: string,
  status: AutomationRunStatus,
  minutes: number,
  details: RunDetails = {},
) => createRun(id, status, loadedAt - minutes * 60_000, null, details);

/** What a dispatch answers. Nothing comes of it. */
export const createPendingRun = (conversation_id: string | null = null): AutomationRun => ({
  id: randomUUID(),
  status: "PENDING",
  conversation_id,
  bash_command_id: null,
  error_detail: null,
  current_phase: null,
  started_at: new Date().toISOString(),
  completed_at: null,
});

/** By automation, in the order in which they are shown. */
export const MOCK_AUTOMATION_RUNS = new Map<string, AutomationRun[]>([
  [
    idOf(1),
    [
      finishedRun("r1-01", "COMPLETED", 0),
      finishedRun("r1-02", "COMPLETED", 1),
      finishedRun("r1-03", "FAILED", 2, { phase: "Installing dependencies" }),
      finishedRun("r1-04", "COMPLETED", 3, { phase: "Agent is working on the task" }),
      finishedRun("r1-05", "COMPLETED", 4),
      finishedRun("r1-06", "COMPLETED", 7),
      finishedRun("r1-07", "FAILED", 8),
      finishedRun("r1-08", "COMPLETED", 9),
      finishedRun("r1-09", "COMPLETED", 10),
      finishedRun("r1-10", "COMPLETED", 11),
    ],
  ],
  [
    idOf(2),
    [
      activeRun("r2-00", "PENDING", 2, { hasConversation: false, phase: "Preparing environment" }),
      finishedRun("r2-01", "COMPLETED", 0, { hour: 1 }),
      finishedRun("r2-02", "COMPLETED", 1, { hour: 1 }),
      finishedRun("r2-03", "COMPLETED", 2, { hour: 1 }),
      finishedRun("r2-04", "FAILED", 3, { hour: 1 }),
      finishedRun("r2-05", "COMPLETED", 4, { hour: 1 }),
    ],
  ],
  [
    idOf(3),
    [
      activeRun("r3-00", "RUNNING", 52, { phase: "Diffing 340 changed files against main" }),
      finishedRun("r3-01", "COMPLETED", 1),
      finishedRun("r3-02", "CANCELLED", 2),
      finishedRun("r3-03", "SKIPPED", 3, { hasConversation: false }),
    ],
  ],
  [
    idOf(4),
    [
      finishedRun("r4-01", "FAILED", 14, { hour: 11, hasConversation: false }),
      finishedRun("r4-02", "COMPLETED", 21, { hour: 11 }),
    ],
  ],
  [
    idOf(6),
    [
      activeRun("r6-00", "RUNNING", 13, { phase: "Running QA checks on PR #4821" }),
      activeRun("r6-07", "RUNNING", 21),
      finishedRun("r6-01", "COMPLETED", 0, { hour: 14 }),
      finishedRun("r6-02", "COMPLETED", 0, { hour: 11 }),
      finishedRun("r6-03", "FAILED", 1, { hour: 16 }),
      finishedRun("r6-04", "COMPLETED", 2, { hour: 10 }),
      finishedRun("r6-05", "COMPLETED", 3),
    ],
  ],
  [
    idOf(7),
    [
      finishedRun("r7-01", "COMPLETED", 3, { hour: 15 }),
      finishedRun("r7-02", "COMPLETED", 10, { hour: 12 }),
    ],
  ],
]);
