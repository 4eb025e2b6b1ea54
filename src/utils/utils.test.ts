/*
 * Checks the helpers for class names, file labels, conversation states and git providers against
 * fixed tables of inputs and results. Everything tested is a plain function that keeps no state
 * between calls, so the cases need no setup and can run in any order. Several of the tables pin
 * down which rule wins when more than one applies, as with clashing classes or the colour of the
 * status dot.
 */
import { expect, it } from "vitest";
import { AgentState } from "#/types/agent-state.ts";
import {
  buildRepositoryWebUrl,
  cn,
  encodeBranchPath,
  ExecutionStatus,
  getFileExtensionLabel,
  getGitPushPrompt,
  getStatusIndicatorColor,
  isConversationLive,
  isTransitionalStatus,
  STATUS_ERROR_COLOR,
  STATUS_SUCCESS_COLOR,
  usesProviderInstallations,
} from "./utils.ts";

// Most pairs hold a class that has to be registered with the merger. "text-title" is a size and
// "text-contrast" a colour, so both stay, in either order; "bg-tertiary" and its hover form don't
// clash either.
it.each([
  [["rounded-lg px-2", "rounded-pill"], "px-2 rounded-pill"],
  [
    ["px-2 tracking-tighter", "px-code-inline-x tracking-heading"],
    "px-code-inline-x tracking-heading",
  ],
  [["text-sm text-contrast", "text-title"], "text-contrast text-title"],
  [["text-title", "text-muted"], "text-title text-muted"],
  [["transition-colors", "transition-control-shell"], "transition-control-shell"],
  [["transition-control-shell", "transition-none"], "transition-none"],
  [["max-h-96", "dialog-scroll-height"], "dialog-scroll-height"],
  [
    ["animate-spin shadow-md", "animate-chat-status-pulse shadow-badge-inset"],
    "animate-chat-status-pulse shadow-badge-inset",
  ],
  [["border border-control", "border-danger"], "border border-danger"],
  [
    ["bg-tertiary", null, false, { "hover:bg-tertiary": true, flex: false }],
    "bg-tertiary hover:bg-tertiary",
  ],
])("joins %j", (inputs, joined) => {
  // The list goes in as one argument, since clsx flattens nested arrays and drops null and false.
  expect(cn(inputs)).toBe(joined);
});

it("labels files by the last part of their name", () => {
  const names = ["report.final.pdf", "Makefile", "notes.", ""];
  // "notes." ends in an empty part and so gets the same fallback as an empty name, while
  // "Makefile" has no dot and is its own last part.
  expect(names.map(getFileExtensionLabel)).toEqual(["PDF", "MAKEFILE", "FILE", "FILE"]);
});

it("tells which conversations and starts are on their way", () => {
  // A running sandbox is enough, even where the execution is paused.
  expect(isConversationLive(ExecutionStatus.PAUSED, "RUNNING")).toBe(true);
  expect(isConversationLive(ExecutionStatus.PAUSED)).toBe(false);
  expect(isConversationLive(null)).toBe(false);
  const statuses = ["", null, "READY", "ERROR", "WAITING_FOR_SANDBOX"];
  expect(statuses.map(isTransitionalStatus)).toEqual([false, false, false, false, true]);
});

// The first four cases set states that compete or stand alone, and so fix the order of the checks:
// pausing hides an error, the status of a task goes before a start, and a stop hides an error.
it.each([
  [{ isPausing: true, curAgentState: AgentState.ERROR }, "#FFD600"],
  [{ isTask: true, taskStatus: "ERROR", isStartingStatus: true }, STATUS_ERROR_COLOR],
  [{ isTask: true, taskStatus: "WORKING" }, "#FFD600"],
  [{ isStopStatus: true, curAgentState: AgentState.ERROR }, "#ffffff"],
  [{ curAgentState: AgentState.ERROR }, STATUS_ERROR_COLOR],
  [{}, STATUS_SUCCESS_COLOR],
])("gives the dot of %o the colour %s", (state, color) => {
  // Each case names only what differs from this idle state, which by itself gives the success
  // colour.
  const idle = {
    isPausing: false,
    isTask: false,
    isStartingStatus: false,
    isStopStatus: false,
    curAgentState: AgentState.RUNNING,
  };
  expect(getStatusIndicatorColor({ ...idle, ...state })).toBe(color);
});

// "re%20po" must not be encoded twice, and "100%" is no valid escape, so its sign becomes "%25".
it.each([
  ["github", "my org/re%20po", undefined, "https://github.com/my%20org/re%20po"],
  ["gitlab", "group/sub/100%", " git.example.com ", "https://git.example.com/group/sub/100%25"],
  [
    "azure_devops",
    "org/my project/repo",
    "ignored.example.com",
    "https://dev.azure.com/org/my%20project/_git/repo",
  ],
  ["azure_devops", "project/repo", null, "https://dev.azure.com/project/repo"],
  [
    "bitbucket_data_center",
    "KEY/slug/more",
    "http://bb.local",
    "http://bb.local/projects/KEY/repos/slug",
  ],
])("addresses the %s repository %s", (provider, repository, host, address) => {
  expect(buildRepositoryWebUrl(provider, repository, host)).toBe(address);
});

it("speaks each git provider's language", () => {
  // Unlike a repository's path, a branch is taken literally: its "%20" is part of the name and
  // becomes "%2520".
  expect(encodeBranchPath("fix/50%20 off")).toBe("fix/50%2520%20off");
  expect(getGitPushPrompt("gitlab")).toContain("on GitLab, but do NOT create a merge request.");
  expect(getGitPushPrompt(null)).toContain("on GitHub, but do NOT create a pull request.");
  const providers = ["github", "bitbucket", "gitlab", undefined];
  expect(providers.map((provider) => usesProviderInstallations(provider, "cloud"))).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // GitHub depends on the kind of backend.
  expect(usesProviderInstallations("github", "local")).toBe(false);
});
