/*
 * Remembers recent repositories, the last chosen git provider and the last repository selections
 * across page loads. Repositories and selections are kept apart by scope, while the provider is
 * shared by all scopes. Actions replace the changed records, after which the persist middleware
 * writes the data fields to local storage; when the store is created, each field is read back
 * through its own schema.
 */
import { create } from "zustand";
import { persist } from "zustand/middleware";
import * as z from "zod/mini";
import type { GitRepository } from "#/types/git-repository.ts";
import { anyRecord, listOf } from "#/utils/data/tolerant-schemas.ts";
import { keepInBrowser } from "./keep-in-browser.ts";

const MAX_RECENT_REPOSITORIES = 3;

const repositorySchema = z.object({
  id: z.string(),
  full_name: z.string(),
  git_provider: z.string(),
  git_provider_id: z.optional(z.nullable(z.number())),
  main_branch: z.optional(z.nullable(z.string())),
  is_public: z.optional(z.boolean()),
});

/**
 * By `getBackendScopeKey`: what one account or organisation may see, another one may not even know by
 * name.
 */
type ByScope<Kept> = Readonly<Record<string, Kept>>;

type KeptState = {
  /** The latest first. */
  recentRepositories: ByScope<GitRepository[]>;
  lastSelectedProvider: string | null;
  /**
   * Belongs to the provider above; both are set together, so that an id never stays with another
   * provider.
   */
  lastSelectedGitProviderId: number | null;
  /** What was chosen last. It was written by whatever version ran then: check it. */
  repositorySelections: ByScope<unknown>;
};

type HomeState = KeptState & {
  addRecentRepository: (scope: string, repository: GitRepository) => void;
  setLastSelectedProvider: (provider: string | null, gitProviderId?: number | null) => void;
  setRepositorySelection: (scope: string, selection: unknown) => void;
  clearRepositorySelection: (scope: string) => void;
};

/**
 * The id alone isn't enough, as two hosts or accounts may use the same one. A missing provider id
 * equals null, since stored records may have either.
 */
const isSameRepository = (first: GitRepository, second: GitRepository) =>
  first.id === second.id &&
  first.git_provider === second.git_provider &&
  (first.git_provider_id ?? null) === (second.git_provider_id ?? null);

/** What the user has worked on last, so that the home page can offer it again. */
export const useHomeStore = create<HomeState>()(
  persist(
    (set) => ({
      recentRepositories: {},
      lastSelectedProvider: null,
      lastSelectedGitProviderId: null,
      repositorySelections: {},
      addRecentRepository: (scope, repository) =>
        set(({ recentRepositories: { [scope]: recent = [], ...others } }) => {
          // Taking the old entry out first makes a repeated repository move to the front, with its
          // newest details. With 2, 1, 3 kept, adding 1 gives 1, 2, 3, and adding 4 then drops 3.
          const older = recent.filter((one) => !isSameRepository(one, repository));
          const latest = [repository, ...older].slice(0, MAX_RECENT_REPOSITORIES);
          return { recentRepositories: { ...others, [scope]: latest } };
        }),
      // Leaving out the id resets it to null.
      setLastSelectedProvider: (lastSelectedProvider, lastSelectedGitProviderId = null) =>
        set({ lastSelectedProvider, lastSelectedGitProviderId }),
      setRepositorySelection: (scope, selection) =>
        set(({ repositorySelections }) => ({
          repositorySelections: { ...repositorySelections, [scope]: selection },
        })),
      clearRepositorySelection: (scope) =>
        set((state) => {
          // When the scope has no selection, the same state goes back, so subscribers aren't
          // called.
          const { [scope]: removed, ...others } = state.repositorySelections;
          return removed === undefined ? state : { repositorySelections: others };
        }),
    }),
    keepInBrowser<HomeState, KeptState>("home-store", {
      recentRepositories: z.record(z.string(), listOf(repositorySchema)),
      lastSelectedProvider: z.nullable(z.string()),
      lastSelectedGitProviderId: z.nullable(z.number()),
      repositorySelections: anyRecord,
    }),
  ),
);
