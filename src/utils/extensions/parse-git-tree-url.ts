import { decodeText } from "#/utils/data/decode-text.ts";

/** A repository, then "tree" in the ways of the git hosts, the ref, and a folder if there is one. */
const TREE_PATHS = [
  /^(.+?)\/-\/tree\/([^/]+)(?:\/(.+))?$/,
  /^([^/]+\/[^/]+)\/src\/(?:branch|tag|commit)\/([^/]+)(?:\/(.+))?$/,
  /^([^/]+\/[^/]+)\/(?:tree|src)\/([^/]+)(?:\/(.+))?$/,
];

/** What to install from when somebody has copied the address of a repository's folder. */
export function parseGitTreeUrl(
  text: string,
): { source: string; ref: string; repoPath: string | null } | null {
  const address = text.trim();
  const url = URL.canParse(address) ? new URL(address) : null;
  if (!url || !/^https?:$/.test(url.protocol)) return null;
  const path = url.pathname.replace(/^\/+|\/+$/g, "");
  for (const pattern of TREE_PATHS) {
    const [, repository, ref, folder] = pattern.exec(path) ?? [];
    if (!repository || !ref) continue;
    const password = url.password && `:${url.password}`;
    const user = url.username && `${url.username}${password}@`;
    return {
      source: `${url.protocol}//${user}${url.host}/${repository.replace(/\.git$/, "")}`,
      ref: decodeText(ref),
      repoPath: folder ? decodeText(folder) : null,
    };
  }
  return null;
}
