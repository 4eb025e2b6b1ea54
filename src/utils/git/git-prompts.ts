/*
 * Supplies the texts that ask an agent to commit, pull, create a branch, push or open a change
 * request. The first three are fixed; the last two take the provider's key and fill in its display
 * name and its word for a change request. A missing or unknown key reads as GitHub with pull
 * requests.
 */
import {
  getChangeRequestAbbreviation,
  getChangeRequestTerm,
  getGitProviderDisplayName,
} from "./git-provider.ts";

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

export function getGitPushPrompt(provider: string | null | undefined): string {
  const request = getChangeRequestTerm(provider === "gitlab");
  // No branch name is passed in, so the text leaves it to the agent to look up the current branch
  // and decide.
  return (
    `Please push the changes to a remote branch on ${getGitProviderDisplayName(provider)}, ` +
    `but do NOT create a ${request}. Check your current branch name first - if it's main, master, ` +
    "deploy, or another common default branch name, create a new branch with a descriptive name " +
    "related to your changes. Otherwise, use the exact SAME branch name as the one you are " +
    "currently on."
  );
}

export function getCreatePullRequestPrompt(provider: string | null | undefined): string {
  // Kept once so that the term and the abbreviation agree: `gitlab` gives "merge request" and
  // "MR", any other key "pull request" and "PR".
  const isMergeRequest = provider === "gitlab";
  const request = getChangeRequestTerm(isMergeRequest);
  return (
    `Please push the changes to ${getGitProviderDisplayName(provider)} and open a ${request}. If ` +
    "you're on a default branch (e.g., main, master, deploy), create a new branch with a " +
    `descriptive name otherwise use the current branch. If a ${request} template exists in the ` +
    "repository, please follow it when creating the " +
    `${getChangeRequestAbbreviation(isMergeRequest)} description.`
  );
}
