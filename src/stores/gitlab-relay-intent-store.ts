import { create } from "zustand";
import type { GitlabRelayIntent } from "#/utils/git/gitlab-relay.ts";

type GitlabRelayIntentState = {
  intent: GitlabRelayIntent | null;
  handOff: (intent: GitlabRelayIntent) => void;
  clear: () => void;
};

/** The relay choice of a start that the user has gone back to edit, on its way to the home page. */
export const useGitlabRelayIntentStore = create<GitlabRelayIntentState>()((set) => ({
  intent: null,
  handOff: (intent) => set({ intent: { ...intent } }),
  clear: () => set((state) => (state.intent ? { intent: null } : state)),
}));
