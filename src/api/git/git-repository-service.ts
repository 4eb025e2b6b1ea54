import { GitClient, type Page } from "@velquin/agent-server-client";
import * as z from "zod/mini";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { defineService } from "#/api/connect.ts";
import type { GitBranch, GitRepository } from "#/types/git-repository.ts";
import { filledText, listOf, orNull, orUndefined } from "#/utils/data/tolerant-schemas.ts";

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
type BranchPlace = Pick<BranchSearch, "provider" | "repository" | "gitProviderId">;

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

function onAgentServer({ backend }: ActiveBackend) {
  return {
    async searchGitRepositories(search: RepositorySearch): Promise<Page<GitRepository>> {
      const { provider, query, limit = 100, pageId } = search;
      if (isMissingGitProvider(provider)) return EMPTY_PAGE;
      const page = await new GitClient(getAgentServerClientOptions(backend)).searchRepositories({
        provider,
        limit,
        ...(query && { query }),
        ...(pageId && { pageId }),
      });
      return { ...page, next_page_id: page.next_page_id ?? null };
    },

    /** The ids of what the user has installed the cloud's app on. */
    getUserInstallations: async (_search: PageSearch): Promise<Page<string>> => EMPTY_PAGE,
    searchRepositoryBranches: async (_search: BranchSearch): Promise<Page<GitBranch>> => EMPTY_PAGE,
    getRepositoryDefaultBranch: async (_place: BranchPlace): Promise<string | null> => null,
  };
}

/** Those that are null or undefined are left out. */
type Parameters = Record<string, string | number | null | undefined>;

function onCloud(cloud: ActiveBackend): ReturnType<typeof onAgentServer> {
  function get<Answer>(path: string, parameters: Parameters): Promise<Answer> {
    const given = Object.entries(parameters).flatMap(([name, value]) =>
      value == null ? [] : [[name, String(value)]],
    );
    const query = new URLSearchParams(given);
    return callCloudProxy({ ...cloud, method: "GET", path: `/api/v1/git/${path}?${query}` });
  }

  /** Leaves out what is no item of its kind: one that can't be read must not cost the others. */
  async function search<Item>(
    kind: "repositories" | "installations" | "branches",
    itemSchema: z.ZodMiniType<Item>,
    { provider, limit = 100, pageId, gitProviderId }: PageSearch,
    more?: Parameters,
  ): Promise<Page<Item>> {
    if (isMissingGitProvider(provider)) return EMPTY_PAGE;
    const page = await get<Partial<Page<unknown>> | null>(`${kind}/search`, {
      provider,
      limit,
      page_id: pageId,
      git_provider_id: gitProviderId,
      ...more,
    });
    const items = orNull(listOf(itemSchema)).parse(page?.items);
    return { items: items ?? [], next_page_id: page?.next_page_id ?? null };
  }

  return {
    searchGitRepositories: ({ query, installationId, ...page }) =>
      search("repositories", Repository, page, {
        query: query || null,
        installation_id: installationId,
      }),
    getUserInstallations: (page) => search("installations", filledText, page),
    searchRepositoryBranches: ({ repository, query = "", limit = 30, ...page }) =>
      search("branches", Branch, { ...page, limit }, { repository, query }),

    async getRepositoryDefaultBranch({ provider, repository, gitProviderId }) {
      if (isMissingGitProvider(provider)) return null;
      const details = await get<{ main_branch?: string | null } | null>("repositories/details", {
        provider,
        repository,
        git_provider_id: gitProviderId,
      });
      return details?.main_branch ?? null;
    },
  };
}

/**
 * The user's repositories at a git host. Only a cloud knows their branches and the installations that
 * they are listed by; on an agent server these are empty.
 */
export const GitRepositoryService = defineService((active) =>
  active.backend.kind === "cloud" ? onCloud(active) : onAgentServer(active),
);
