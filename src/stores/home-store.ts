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

type KeptState = {
  /** The latest first. */
  recentRepositories: GitRepository[];
  lastSelectedProvider: string | null;
  lastSelectedGitProviderId: number | null;
  /** What was chosen last, by backend. It was written by whatever version ran then: check it. */
  repositorySelections: Readonly<Record<string, unknown>>;
};

type HomeState = KeptState & {
  addRecentRepository: (repository: GitRepository) => void;
  setLastSelectedProvider: (provider: string | null, gitProviderId?: number | null) => void;
  setRepositorySelection: (scope: string, selection: unknown) => void;
  clearRepositorySelection: (scope: string) => void;
};

const isSameRepository = (first: GitRepository, second: GitRepository) =>
  first.id === second.id &&
  first.git_provider === second.git_provider &&
  (first.git_provider_id ?? null) === (second.git_provider_id ?? null);

/** What the user has worked on last, so that the home page can offer it again. */
export const useHomeStore = create<HomeState>()(
  persist(
    (set) => ({
      recentRepositories: [],
      lastSelectedProvider: null,
      lastSelectedGitProviderId: null,
      repositorySelections: {},
      addRecentRepository: (repository) =>
        set(({ recentRepositories }) => ({
          recentRepositories: [
            repository,
            ...recentRepositories.filter((recent) => !isSameRepository(recent, repository)),
          ].slice(0, MAX_RECENT_REPOSITORIES),
        })),
      setLastSelectedProvider: (lastSelectedProvider, lastSelectedGitProviderId = null) =>
        set({ lastSelectedProvider, lastSelectedGitProviderId }),
      setRepositorySelection: (scope, selection) =>
        set(({ repositorySelections }) => ({
          repositorySelections: { ...repositorySelections, [scope]: selection },
        })),
      clearRepositorySelection: (scope) =>
        set((state) => {
          const { [scope]: removed, ...others } = state.repositorySelections;
          return removed === undefined ? state : { repositorySelections: others };
        }),
    }),
    keepInBrowser<HomeState, KeptState>("home-store", {
      recentRepositories: listOf(repositorySchema),
      lastSelectedProvider: z.nullable(z.string()),
      lastSelectedGitProviderId: z.nullable(z.number()),
      repositorySelections: anyRecord,
    }),
  ),
);
