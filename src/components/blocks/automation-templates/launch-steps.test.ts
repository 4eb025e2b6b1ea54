/*
 * Checks which question comes first for entries of the real catalogue, and in what order servers
 * are queued. The surroundings build on one another by spreading, from `local` to `cloud` to
 * `ownCloud`, so a change to one reaches those after it. Table rows override just the fields that
 * matter to them.
 */
import { expect, test } from "vitest";
import { AUTOMATION_ENTRIES } from "#/manifests/automation-catalogue-entries.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import { getFirstStep, getInstallStep, type LaunchSurroundings } from "./launch-steps.ts";

/**
 * With `builtInIntegrations` null, no automation gets the built-in choice.
 */
const local: LaunchSurroundings = {
  backendKind: "local",
  isSelfHostedCloud: false,
  servers: [],
  secretNames: [],
  getNativeIntegration: () => null,
  builtInIntegrations: null,
  connectedServices: [],
};
/**
 * Linear is left out of the built-in set, so its row falls through to the install step.
 */
const cloud: LaunchSurroundings = {
  ...local,
  backendKind: "cloud",
  builtInIntegrations: new Set(["slack", "gitlab"]),
  getNativeIntegration: (id) =>
    id === "gitlab" ? { provider: "gitlab", isConnected: true } : null,
};
/**
 * It still inherits the connected GitLab from `cloud`, which is why the rows without a git host
 * also spread `nobody`.
 */
const ownCloud: LaunchSurroundings = {
  ...cloud,
  isSelfHostedCloud: true,
  builtInIntegrations: new Set(),
};
/**
 * Its id isn't the catalogue's `gitlab`, so the match can't rest on equal ids.
 */
const gitlabServer: InstalledMcpServer = {
  id: "gitlab_1",
  name: "gitlab_1",
  type: "shttp",
  url: "https://git.company.example/api/v4/mcp",
};

/**
 * Throwing names the missing id if the catalogue drops or renames an entry.
 */
const find = (id: string) => {
  const automation = AUTOMATION_ENTRIES.find((entry) => entry.id === id);
  if (!automation) throw new Error(`There is no ${id}`);
  return automation;
};
/**
 * Has to be spread after the surroundings, or their own function would win.
 */
const nobody = { getNativeIntegration: () => null };

/** Nothing has to come first. */
const START = { kind: "start" };

test.each<[id: string, place: string, LaunchSurroundings, step: object]>([
  ["slack-channel-monitor", "this machine", local, { kind: "responder" }],
  ["gitlab-issue-to-mr", "this machine", local, { kind: "install", queue: [{ id: "gitlab" }] }],
  ["gitlab-issue-to-mr", "a machine with GitLab", { ...local, servers: [gitlabServer] }, START],
  ["slack-standup-digest", "this machine", local, START],
  ["github-stale-ci-pr-closer", "a cloud", cloud, START],
  ["slack-channel-monitor", "a cloud", cloud, { kind: "built-in", isConnected: false }],
  [
    "slack-channel-monitor",
    "a cloud with Slack",
    { ...cloud, connectedServices: ["slack"] },
    { kind: "built-in", isConnected: true },
  ],
  ["gitlab-issue-to-mr", "a cloud", cloud, { kind: "built-in", isConnected: true }],
  ["linear-issue-to-gitlab-mr", "a cloud", cloud, { kind: "install", queue: [{ id: "linear" }] }],
  ["gitlab-issue-to-mr", "a company's cloud with GitLab", ownCloud, START],
  [
    "gitlab-issue-to-mr",
    "a company's cloud",
    { ...ownCloud, ...nobody },
    { kind: "provider-notice", providers: [{ id: "gitlab" }] },
  ],
  [
    "gitlab-issue-to-mr",
    "a company's cloud with a token",
    { ...ownCloud, ...nobody, secretNames: ["GITLAB_TOKEN"] },
    { kind: "install", queue: [{ id: "gitlab" }] },
  ],
  ["engineering-weekly", "a company's cloud without git", { ...ownCloud, ...nobody }, START],
])("what %s needs first on %s", (id, _place, surroundings, step) => {
  // A null step becomes `START` because `toMatchObject` needs an object; queued entries are
  // compared by the listed fields alone.
  expect(getFirstStep(find(id), surroundings) ?? START).toMatchObject(step);
});

// The notice supplies gitlab, the automation's missing services supply linear, and a server named
// by both lists is queued once, at its earlier place.
test("asks for each server once, those of the notice first", () => {
  const automation = find("linear-issue-to-gitlab-mr");
  const notice = getFirstStep(automation, { ...ownCloud, ...nobody });
  if (notice?.kind !== "provider-notice") throw new Error("No notice");
  expect(getInstallStep(automation, { ...ownCloud, ...nobody }, notice.providers)).toMatchObject({
    queue: [{ id: "gitlab" }, { id: "linear" }],
  });
});
