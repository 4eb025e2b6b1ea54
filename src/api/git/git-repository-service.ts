import { GitClient, type Page } from "@velquin/agent-server-client";
import * as z from "zod/mini";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import type { GitBranch, GitRepository } from "#/types/git-repository.ts";
import { filledText, orNull, orUndefined } from "#/utils/data/tolerant-schemas.ts";
import { fetchCloudGit, searchCloudGit } from "./cloud-git.ts";

type PageSearch = {
  provider: string | null | undefined;
  /** Absent or null: the first page. */
  pageId?: string | null;
  limit?: number;
  /** The cloud's connection to the git host, where a user can have several. */
  gitProviderId?: number | null;
};

export type RepositorySearch = PageSearch & { query?: string; installationId?: string };
export type BranchSearch = PageSearch & { repository: string; query?: string };

const Repository = z.object({
  id: filledText,
  full_name: filledText,
  git_provider: filledText,
  git_provider_id: orNull(z.number()),
  main_branch: orNull(z.string()),
  is_public: orUndefined(z.boolean()),
});
const Branch = z.object({ name: filledText });

const EMPTY_PAGE = { items: [], next_page_id: null };

/** Older versions stored an absent git host as a text. */
function isMissingGitProvider(provider: string | null | undefined): provider is null | undefined {
  return !provider || provider === "null" || provider === "undefined";
}

/**
 * The user's repositories at a git host. Only a cloud knows their branches and the installations that
 * they are listed by; on an agent server these are empty.
 */
export const GitRepositoryService = {
  async searchGitRepositories(search: RepositorySearch): Promise<Page<GitRepository>> {
    const { provider, query, limit = 100, pageId, installationId, gitProviderId } = search;
    if (isMissingGitProvider(provider)) return EMPTY_PAGE;
    if (isCloudActive()) {
      return searchCloudGit("repositories", Repository, {
        provider,
        limit,
        query: query || null,
        page_id: pageId,
        installation_id: installationId,
        git_provider_id: gitProviderId,
      });
    }
    const client = new GitClient(getAgentServerClientOptions());
    const page = await client.searchRepositories({
      provider,
      limit,
      ...(query && { query }),
      ...(pageId && { pageId }),
    });
    return { ...page, next_page_id: page.next_page_id ?? null };
  },

  /** The ids of what the user has installed the cloud's app on. */
  async getUserInstallations(search: PageSearch): Promise<Page<string>> {
    const { provider, limit = 100, pageId, gitProviderId } = search;
    if (isMissingGitProvider(provider) || !isCloudActive()) return EMPTY_PAGE;
    return searchCloudGit("installations", filledText, {
      provider,
      limit,
      page_id: pageId,
      git_provider_id: gitProviderId,
    });
  },

  async searchRepositoryBranches(search: BranchSearch): Promise<Page<GitBranch>> {
    const { provider, repository, query = "", limit = 30, pageId, gitProviderId } = search;
    if (isMissingGitProvider(provider) || !isCloudActive()) return EMPTY_PAGE;
    return searchCloudGit("branches", Branch, {
      provider,
      repository,
      limit,
      query,
      page_id: pageId,
      git_provider_id: gitProviderId,
    });
  },

  async getRepositoryDefaultBranch({
    provider,
    repository,
    gitProviderId,
  }: Pick<BranchSearch, "provider" | "repository" | "gitProviderId">): Promise<string | null> {
    if (isMissingGitProvider(provider) || !isCloudActive()) return null;
    const details = await fetchCloudGit<{ main_branch?: string | null } | null>(
      "repositories/details",
      { provider, repository, git_provider_id: gitProviderId },
    );
    return details?.main_branch ?? null;
  },
};
