import { getChangeRequestTerm, getGitProviderDisplayName } from "./git-provider.ts";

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
  return (
    `Please push the changes to a remote branch on ${getGitProviderDisplayName(provider)}, ` +
    `but do NOT create a ${request}. Check your current branch name first - if it's main, master, ` +
    "deploy, or another common default branch name, create a new branch with a descriptive name " +
    "related to your changes. Otherwise, use the exact SAME branch name as the one you are " +
    "currently on."
  );
}
