import { parseGitRemoteUrl } from "./parse-git-remote-url.ts";

/** The repository to which a pasted address belongs, be it that of a page inside it; else null. */
export function readRepositoryAddress(text: string): string | null {
  if (!/^https:\/\//i.test(text)) return null;
  const { provider, repository } = parseGitRemoteUrl(text) ?? {};
  const parts = repository?.split("/").filter(Boolean) ?? [];
  // GitLab's groups can be nested. Its own pages stand behind a dash.
  const isNested = provider === "gitlab" || parts.includes("-");
  const end = isNested ? parts.indexOf("-") : provider === "azure_devops" ? 3 : 2;
  const name = end < 0 ? parts : parts.slice(0, end);
  return name.length < 2 ? null : name.join("/").replace(/\.git$/, "");
}
