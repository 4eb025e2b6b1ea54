import { create } from "zustand";
import { persist } from "zustand/middleware";
import type { GitRepository } from "#/types/git-repository.ts";
import { keptInBrowser } from "./keep-in-browser.ts";

const MAX_RECENT_REPOSITORIES = 3;

/**
 * By `getBackendScopeKey`: what one account or organisation may see, another one may not even know by
 * name.
 */
type ByScope<Kept> = Readonly<Record<string, Kept>>;

type KeptState = {
  /** The latest first. */
  recentRepositories: ByScope<GitRepository[]>;
  lastSelectedProvider: string | null;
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
          const older = recent.filter((one) => !isSameRepository(one, repository));
          const latest = [repository, ...older].slice(0, MAX_RECENT_REPOSITORIES);
          return { recentRepositories: { ...others, [scope]: latest } };
        }),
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
    {
      name: "home-store",
      storage: keptInBrowser<KeptState>(),
      version: 1,
      // Before, nobody knew whose repositories these were.
      migrate: (kept) => ({
        ...(kept as KeptState),
        recentRepositories: {},
        repositorySelections: {},
      }),
      partialize: ({
        recentRepositories,
        lastSelectedProvider,
        lastSelectedGitProviderId,
        repositorySelections,
      }) => ({
        recentRepositories,
        lastSelectedProvider,
        lastSelectedGitProviderId,
        repositorySelections,
      }),
    },
  ),
);
