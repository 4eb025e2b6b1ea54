import type { AddMarketplaceRequest } from "@velquin/agent-server-client";
import { parseGitTreeUrl } from "#/utils/extensions/parse-git-tree-url.ts";

type MarketplaceFields = Record<"source" | "name" | "ref" | "tokenSecret", string>;

/** Takes the address of a folder's page for the repository, the branch and the folder that it shows. */
export function readMarketplaceForm(
  fields: MarketplaceFields,
): Omit<AddMarketplaceRequest, "trusted"> {
  const source = fields.source.trim();
  const name = fields.name.trim();
  const tree = parseGitTreeUrl(source);
  return {
    source: tree?.source ?? source,
    ...(name && { name }),
    ref: fields.ref.trim() || tree?.ref || null,
    repo_path: tree?.repoPath ?? null,
    token_secret: fields.tokenSecret.trim() || null,
  };
}
