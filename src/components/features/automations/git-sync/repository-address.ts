import { parseGitRemoteUrl } from "#/utils/git/parse-git-remote-url.ts";
import { buildRepositoryWebUrl, encodeRepositoryPath } from "#/utils/git/repository-paths.ts";

/** The scheme, and what stands before the host: a name, perhaps with a password. */
const USER_INFORMATION = /^([a-z][a-z\d+.-]*:\/\/)([^/?#]*)@/i;

/** An address as it may be shown, without the password or token in it. */
export function redactRepositoryUrl(address: string): string {
  return address.trim().replace(USER_INFORMATION, (_match, scheme: string, user: string) => {
    // Tokens are often given as the name.
    if (/^https?:/i.test(scheme)) return scheme;
    return `${scheme}${user.replace(/:.*/s, "")}@`;
  });
}

/** Where people see the repository; null when that can't be told from its address. */
export function getRepositoryWebUrl(address: string): string | null {
  const remote = parseGitRemoteUrl(address);
  if (!remote?.host || !remote.repository) return null;
  const { url, host, provider, repository } = remote;
  if (/^https?:/i.test(url) && URL.canParse(url)) {
    const page = Object.assign(new URL(url), { username: "", password: "" });
    page.pathname = page.pathname.replace(/\.git$/, "");
    return page.href;
  }
  if (provider === "azure_devops") return buildRepositoryWebUrl(provider, repository);
  return `https://${host}/${encodeRepositoryPath(repository)}`;
}
