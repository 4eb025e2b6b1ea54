import { parseGitTreeUrl } from "#/utils/extensions/parse-git-tree-url.ts";

/**
 * Where something is to be fetched from. The address of a folder's page stands for the repository, the
 * branch and the folder that it shows, as far as the user doesn't say otherwise.
 */
export function readSource(fields: Record<"source" | "ref" | "repo-path", string>) {
  const source = fields.source.trim();
  const tree = parseGitTreeUrl(source);
  return {
    source: tree?.source ?? source,
    ref: fields.ref.trim() || tree?.ref || null,
    repo_path: fields["repo-path"].trim() || tree?.repoPath || null,
  };
}
