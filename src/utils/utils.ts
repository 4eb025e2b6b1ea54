/*
 * Gathers small helpers for the page: joining class names, reading and changing elements, telling
 * devices apart, judging the state of a conversation, and building addresses and prompts for git
 * providers. Apart from those that touch the document or the browser, they work out their result
 * from their arguments and the constants here. The status helpers accept null and undefined, so
 * callers can ask before a status has arrived. The git helpers build on one another: addresses go
 * through the encoding of single path parts, and the push prompt takes its wording from the
 * provider's name and its term for a change request.
 */
import { ExecutionStatus, type SecurityRisk } from "@velquin/agent-server-client";
import { type ClassValue, clsx } from "clsx";
import { extendTailwindMerge } from "tailwind-merge";
import { AgentState } from "#/types/agent-state.ts";
import { getGitProviderBaseUrl } from "./git-provider-base-url.ts";

export { ExecutionStatus };

/** The classes that styles/theme.css adds to the standard ones. A class missing here is merged wrongly. */
const mergeClasses = extendTailwindMerge({
  extend: {
    theme: {
      spacing: ["code-inline-x", "code-inline-y", "code-block"],
      radius: ["pill", "composer", "file-action", "facet-control", "sparkline-bar"],
      text: ["4xs", "xs-plus", "sm-plus", "title"],
      tracking: ["metadata", "label", "title", "heading", "auth-code", "device-code"],
      animate: ["chat-status-pulse"],
      shadow: ["badge-inset", "reorder-before", "reorder-after"],
    },
    classGroups: {
      transition: [
        "transition-control-shell",
        "transition-control-transform",
        "transition-context-ring",
        "transition-panel-width",
        "transition-sidebar-width",
      ],
      "max-h": ["dialog-scroll-height"],
    },
  },
});

/** Joins class names; of two that set the same property, the later one stays. */
export function cn(...inputs: ClassValue[]): string {
  // clsx first flattens the inputs into one string and leaves out falsy ones; only then can the
  // merger compare the classes by their order.
  return mergeClasses(clsx(inputs));
}

/**
 * Saves the blob through a temporary link, as a click on a link with a download name makes the
 * browser store the content instead of opening it.
 */
export function downloadBlob(blob: Blob, fileName: string): void {
  const address = URL.createObjectURL(blob);
  const link = document.createElement("a");
  link.href = address;
  link.download = fileName;
  document.body.append(link);
  link.click();
  link.remove();
  // An object URL keeps its blob in memory until it is revoked or the document goes away, so this
  // has to follow the click.
  URL.revokeObjectURL(address);
}

/** The height that was set on the element itself, whatever height it is drawn with. */
export function getElementHeightPx(element: HTMLElement, fallback: number): number {
  // "120px" gives 120, while an element without a height of its own has an empty string here,
  // which gives NaN and so the fallback. A height of 0 is kept.
  const height = Number.parseFloat(element.style.height);
  return Number.isNaN(height) ? fallback : height;
}

export function setElementHeightPx(element: HTMLElement, height: number): void {
  element.style.height = `${height}px`;
}

export function getFileExtensionLabel(fileName: string): string {
  // The "||" also catches the empty string that a name ending in a dot leaves; "??" would let it
  // through. A name without a dot is returned whole, in capitals.
  return fileName.split(".").at(-1)?.toUpperCase() || "FILE";
}

export function isMobileDevice(): boolean {
  return /Android|webOS|iPhone|iPad|iPod|BlackBerry|IEMobile|Opera Mini/i.test(navigator.userAgent);
}

/**
 * Also true for iPhones, iPads and iPods that name themselves. The check of navigator lets this
 * run where there is none, as on a server.
 */
export function isMacPlatform(): boolean {
  return (
    typeof navigator !== "undefined" &&
    /Macintosh|Mac OS X|iPhone|iPad|iPod/.test(navigator.userAgent)
  );
}

/** Whether fingers are the usual way to point, so that nothing may appear on hover only. */
export function isTouchPrimaryDevice(): boolean {
  if (isMobileDevice()) return true;
  const hasTouch = "ontouchstart" in window || navigator.maxTouchPoints > 0;
  if (!hasTouch) return false;
  // A laptop with a touch screen and a mouse or touchpad reports a fine pointer and so doesn't
  // count. Where the browser can't be asked, having touch decides.
  return typeof window.matchMedia !== "function" || !window.matchMedia("(pointer: fine)").matches;
}

type MaybeStatus<Status extends string> = Status | null | undefined;

/** The agent is up and can be stopped. */
export const LIVE_EXECUTION_STATUSES: ReadonlySet<ExecutionStatus> = new Set([
  ExecutionStatus.IDLE,
  ExecutionStatus.RUNNING,
  ExecutionStatus.WAITING_FOR_CONFIRMATION,
  ExecutionStatus.FINISHED,
]);

export const LOAD_PENDING_STATES: readonly AgentState[] = [AgentState.INIT, AgentState.LOADING];

/**
 * Built from the pending states, so that a state added there counts here as well.
 */
export const LOAD_PENDING_OR_FAILED_STATES: readonly AgentState[] = [
  ...LOAD_PENDING_STATES,
  AgentState.ERROR,
];

/**
 * The "satisfies" clause makes the compiler demand an entry for every risk the client knows, each
 * with its own name as the value.
 */
export const ActionSecurityRisk = {
  UNKNOWN: "UNKNOWN",
  LOW: "LOW",
  MEDIUM: "MEDIUM",
  HIGH: "HIGH",
} as const satisfies { [Risk in SecurityRisk]: Risk };
export type ActionSecurityRisk = SecurityRisk;

export function isLiveExecutionStatus(status: MaybeStatus<ExecutionStatus>): boolean {
  // The comparison with "!=" rules out undefined as well as null, which also narrows the type for
  // the lookup.
  return status != null && LIVE_EXECUTION_STATUSES.has(status);
}

/**
 * Either sign is enough: a paused execution in a sandbox that is "RUNNING" still counts as live.
 */
export function isConversationLive(
  executionStatus: MaybeStatus<ExecutionStatus>,
  sandboxStatus?: string | null,
): boolean {
  return isLiveExecutionStatus(executionStatus) || sandboxStatus === "RUNNING";
}

export function isExecutionPaused(status: MaybeStatus<string>): boolean {
  return status === ExecutionStatus.PAUSED;
}

/**
 * A stuck execution counts as failed, just like one that ended in an error.
 */
export function isExecutionFailed(status: MaybeStatus<string>): boolean {
  return status === ExecutionStatus.ERROR || status === ExecutionStatus.STUCK;
}

/** Whether a start task, or the start of its sandbox, is still on its way. */
export function isTransitionalStatus(status: MaybeStatus<string>): boolean {
  // Whatever isn't empty and isn't one of the two final values counts as under way, so a status
  // added later does so without a change here.
  return Boolean(status) && status !== "ERROR" && status !== "READY";
}

export const STATUS_SUCCESS_COLOR = "var(--vq-status-success)";
export const STATUS_ERROR_COLOR = "var(--vq-status-error)";
const STATUS_WAITING_COLOR = "#FFD600";
const STATUS_STOPPED_COLOR = "#ffffff";

/**
 * The first check that fits decides, so their order is the rule: several flags can be set at once,
 * and an error of the agent shows only if nothing before it applies.
 */
export function getStatusIndicatorColor(conversation: {
  isPausing: boolean;
  isTask: boolean;
  taskStatus?: string | null;
  isStartingStatus: boolean;
  isStopStatus: boolean;
  curAgentState: AgentState;
}): string {
  if (conversation.isPausing) return STATUS_WAITING_COLOR;
  // A task without a status yet falls through to the checks below.
  if (conversation.isTask && conversation.taskStatus) {
    return conversation.taskStatus === "ERROR" ? STATUS_ERROR_COLOR : STATUS_WAITING_COLOR;
  }
  if (conversation.isStartingStatus) return STATUS_WAITING_COLOR;
  if (conversation.isStopStatus) return STATUS_STOPPED_COLOR;
  return conversation.curAgentState === AgentState.ERROR
    ? STATUS_ERROR_COLOR
    : STATUS_SUCCESS_COLOR;
}

type GitProvider = string | null | undefined;

/**
 * GitHub isn't listed because it is the fallback of the lookup.
 */
const GIT_PROVIDER_NAMES: ReadonlyMap<string, string> = new Map([
  ["gitlab", "GitLab"],
  ["bitbucket", "Bitbucket"],
  ["bitbucket_data_center", "Bitbucket Data Center"],
  ["azure_devops", "Azure DevOps"],
  ["forgejo", "Forgejo"],
]);

export function getGitProviderDisplayName(provider: GitProvider): string {
  // A missing provider is looked up as "", which isn't in the map, and so gets "GitHub", as does
  // any name not listed.
  return GIT_PROVIDER_NAMES.get(provider ?? "") ?? "GitHub";
}

export function getChangeRequestTerm(isMergeRequest: boolean): string {
  return isMergeRequest ? "merge request" : "pull request";
}

export function getChangeRequestAbbreviation(isMergeRequest: boolean): string {
  return isMergeRequest ? "MR" : "PR";
}

/** Whether the provider's repositories are listed through its installations. */
export function usesProviderInstallations(
  provider: GitProvider,
  backendKind: "local" | "cloud",
): boolean {
  // Bitbucket goes by installations with either backend, GitHub and Azure DevOps only with the
  // cloud one. All others, including a missing provider, don't.
  switch (provider) {
    case "bitbucket":
    case "bitbucket_data_center":
      return true;
    case "github":
    case "azure_devops":
      return backendKind === "cloud";
    default:
      return false;
  }
}

/** Percent-encodes one part of a path, which may be encoded already. */
export function reencodeUriComponent(part: string): string {
  try {
    // Decoding first keeps an encoded part from being encoded twice: "re%20po" becomes "re po" and
    // then "re%20po" again.
    return encodeURIComponent(decodeURIComponent(part));
  } catch {
    // A "%" that begins no escape: the part was never encoded.
    return encodeURIComponent(part);
  }
}

export function encodeRepositoryPath(repository: string): string {
  // Split before encoding, because encodeURIComponent would turn the slashes between the parts
  // into "%2F".
  return repository.split("/").map(reencodeUriComponent).join("/");
}

/**
 * Doesn't decode first, as a branch name is taken as it is: a "%" in it is always written as
 * "%25".
 */
export function encodeBranchPath(branch: string): string {
  return branch.split("/").map(encodeURIComponent).join("/");
}

export function buildRepositoryWebUrl(
  provider: GitProvider,
  repository: string,
  host?: string | null,
): string {
  const base = getGitProviderBaseUrl(provider, host);
  // The parts are encoded here, so the branches below can put them straight into the address.
  // Missing ones become empty strings, not "undefined".
  const [first = "", second = "", ...rest] = repository.split("/").map(reencodeUriComponent);
  // Parts after the second are left out: "KEY/slug/more" leads to "projects/KEY/repos/slug".
  if (provider === "bitbucket_data_center") return `${base}/projects/${first}/repos/${second}`;
  // Exactly three parts are organisation, project and repository, and "_git" goes before the last.
  // With any other number the path is used as it stands.
  if (provider === "azure_devops" && rest.length === 1) {
    return `${base}/${first}/${second}/_git/${rest[0]}`;
  }
  return `${base}/${encodeRepositoryPath(repository)}`;
}

// The agent reads these texts, not the user: they are English in every language of the page.

const GIT_COMMIT_PROMPT =
  "Please review the current changes and create a git commit with a concise, descriptive message.";

export function getGitCommitPrompt(): string {
  return GIT_COMMIT_PROMPT;
}

export function getGitPullPrompt(): string {
  return "Please pull the latest code from the repository.";
}

export function getCreateBranchPrompt(): string {
  return "Please create a new branch with a descriptive name related to the work you plan to do.";
}

export function getGitPushPrompt(provider: GitProvider): string {
  // Only GitLab speaks of merge requests; every other provider, known or not, gets "pull request".
  const request = getChangeRequestTerm(provider === "gitlab");
  return (
    `Please push the changes to a remote branch on ${getGitProviderDisplayName(provider)}, ` +
    `but do NOT create a ${request}. Check your current branch name first - if it's main, master, ` +
    "deploy, or another common default branch name, create a new branch with a descriptive name " +
    "related to your changes. Otherwise, use the exact SAME branch name as the one you are " +
    "currently on."
  );
}
