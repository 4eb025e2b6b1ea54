import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { CONFIG_CACHE_OPTIONS, WORKSPACE_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import type { GitChange } from "#/types/git-change.ts";
import { useGitWorkspace } from "./use-git-workspace.ts";

type Arranged = { place: string; answer?: GitChange[]; changes: readonly GitChange[] };

const NO_CHANGES: readonly GitChange[] = [];

/**
 * New files come first and known ones keep their place, so that nothing moves under the pointer while
 * the agent works. A file that is new since the last commit stays so when it is changed again.
 */
export function arrangeChanges(
  shown: readonly GitChange[],
  answer: readonly GitChange[],
): readonly GitChange[] {
  const latest = new Map(answer.map((change) => [change.path, change]));
  const kept = shown.flatMap((change) => {
    const now = latest.get(change.path);
    if (!now) return [];
    return change.status === "A" && now.status === "M" ? [change] : [now];
  });
  const known = new Set(kept.map(({ path }) => path));
  return [...answer.filter(({ path }) => !known.has(path)), ...kept];
}

/** What has changed in the open conversation's workspace since the last commit. */
export function useGitChanges() {
  const { ask, scope, isReady } = useGitWorkspace();
  const { data, isLoading, isFetching, isSuccess, isError, error, refetch } = useQuery({
    ...QUIET_QUERY_OPTIONS,
    ...CONFIG_CACHE_OPTIONS,
    queryKey: [...WORKSPACE_QUERY_KEYS.changes, ...scope],
    queryFn: () =>
      ask((git, conversation, directory) => git.getGitChanges(conversation, directory)),
    enabled: isReady,
    refetchOnMount: "always",
  });
  const place = JSON.stringify(scope);
  const [arranged, setArranged] = useState<Arranged>({ place, changes: NO_CHANGES });
  if (arranged.place !== place || arranged.answer !== data) {
    const shown = arranged.place === place ? arranged.changes : NO_CHANGES;
    setArranged({ place, answer: data, changes: data ? arrangeChanges(shown, data) : NO_CHANGES });
  }
  return { data: arranged.changes, isLoading, isFetching, isSuccess, isError, error, refetch };
}
