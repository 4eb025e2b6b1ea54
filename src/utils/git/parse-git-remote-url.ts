export type ParsedGitRemote = {
  url: string;
  host: string | null;
  /** With its owner, as the git host's own pages name it. */
  repository: string | null;
  /** Null for a host that isn't one of the public ones. */
  provider: string | null;
};

const PUBLIC_HOSTS: ReadonlyMap<string, string> = new Map([
  ["github.com", "github"],
  ["gitlab.com", "gitlab"],
  ["bitbucket.org", "bitbucket"],
  ["dev.azure.com", "azure_devops"],
]);

/** Where git speaks SSH under another name than the web pages have. */
const HOST_ALIASES: ReadonlyMap<string, string> = new Map([
  ["ssh.dev.azure.com", "dev.azure.com"],
  ["vs-ssh.visualstudio.com", "dev.azure.com"],
]);

/** Git's short form for SSH: user@host:path. */
const SCP_FORM = /^[^@\s]+@([^:\s]+):(.+)$/;

function decodePart(part: string): string {
  try {
    const decoded = decodeURIComponent(part);
    return decoded.includes("/") ? part : decoded;
  } catch {
    return part;
  }
}

/** "organisation/project/_git/name" on the web, "v3/organisation/project/name" over SSH. */
function cleanAzurePath(path: string): string {
  const parts = path.split("/").filter(Boolean);
  if (parts.includes("_git")) return parts.filter((part) => part !== "_git").join("/");
  return parts.slice(parts[0] === "v3" ? 1 : 0).join("/");
}

/** What a remote's address tells of its repository; null when it is none. */
export function parseGitRemoteUrl(text: string | null | undefined): ParsedGitRemote | null {
  const url = text?.trim() ?? "";
  const address = URL.canParse(url) ? new URL(url) : null;
  const [, scpHost, scpPath] = SCP_FORM.exec(url) ?? [];
  const givenHost = address?.hostname || scpHost;
  if (!givenHost) return null;

  const host = HOST_ALIASES.get(givenHost.toLowerCase()) ?? givenHost;
  const provider = PUBLIC_HOSTS.get(host.toLowerCase()) ?? null;
  const path = (address?.hostname ? address.pathname : (scpPath ?? ""))
    .replace(/^\/+|\/+$/g, "")
    .replace(/\.git$/, "")
    .split("/")
    .map(decodePart)
    .join("/");
  const repository = provider === "azure_devops" ? cleanAzurePath(path) : path;
  return { url, host, repository: repository || null, provider };
}
