/** How many lines have changed in the open conversation's workspace since the last commit. */
export function useConversationOverviewDiffStats(): {
  additions: number;
  deletions: number;
  changeCount: number;
  isLoading: boolean;
  isError: boolean;
} {
  return { additions: 0, deletions: 0, changeCount: 0, isLoading: false, isError: false };
}
