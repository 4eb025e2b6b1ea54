import { useQueries, type UseQueryResult } from "@tanstack/react-query";
import { useCallback, useMemo } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import type { Automation, AutomationRunPage } from "#/types/automation.ts";
import type { AutomationRunState } from "#/utils/automations/run-labels.ts";
import {
  type AutomationRunSummaryState,
  summarizeAutomationRuns,
} from "#/utils/automations/run-summary.ts";
import { limitTasks } from "#/utils/data/limit-tasks.ts";
import {
  automationRunsQuery,
  useFollowTriggeredRuns,
  whileRunsAreActive,
} from "./automation-runs-query.ts";

/** A list may hold hundreds of automations, and each of them asks. */
const takeTurn = limitTasks(3);

const REFRESH_INTERVAL_MS = 15_000;

/** What `describe` makes of each automation's newest runs, by its id. */
function useRunPages<State>(
  automations: readonly Automation[],
  {
    limit,
    enabled = true,
    isQuiet,
    describe,
  }: {
    limit: number;
    enabled?: boolean;
    isQuiet: boolean;
    describe: (query: UseQueryResult<AutomationRunPage>) => State;
  },
): ReadonlyMap<string, State> {
  const active = useActiveBackend();
  const ids = automations.map(({ id }) => id).join("\n");
  return useQueries({
    queries: automations.map(({ id }) => ({
      ...automationRunsQuery(active, id, { limit }, takeTurn),
      retry: false,
      refetchOnWindowFocus: false,
      refetchInterval: whileRunsAreActive(REFRESH_INTERVAL_MS),
      enabled: enabled && id !== "",
      meta: { disableToast: isQuiet },
    })),
    // The same function as long as the automations are the same: its result then stays, too.
    combine: useCallback(
      (queries: UseQueryResult<AutomationRunPage>[]) => {
        const list = ids.split("\n");
        return new Map(queries.map((query, index) => [list[index] ?? "", describe(query)]));
      },
      [ids, describe],
    ),
  });
}

const toRunState = ({ data, isPending, isError }: UseQueryResult<AutomationRunPage>) => ({
  latestRun: data?.runs[0] ?? null,
  recentRuns: data?.runs ?? [],
  total: data?.total,
  isLoading: isPending,
  isError,
});

/** How the latest runs went, as the home page shows them. */
export function useHomeAutomationRunStates(
  automations: readonly Automation[],
): ReadonlyMap<string, AutomationRunState> {
  useFollowTriggeredRuns(automations);
  return useRunPages(automations, { limit: 12, isQuiet: false, describe: toRunState });
}

const summaries = new WeakMap<AutomationRunPage, AutomationRunSummaryState>();
const LOADING: AutomationRunSummaryState = { summary: null, isLoading: true, isError: false };
const FAILED: AutomationRunSummaryState = { summary: null, isLoading: false, isError: true };
const UNASKED: AutomationRunSummaryState = { summary: null, isLoading: false, isError: false };

/** The same object for the same runs, so that only what has news is drawn anew. */
function toSummaryState({ data, isLoading, isError }: UseQueryResult<AutomationRunPage>) {
  if (!data) return isLoading ? LOADING : isError ? FAILED : UNASKED;
  const state = summaries.get(data) ?? {
    summary: summarizeAutomationRuns(data),
    isLoading: false,
    isError: false,
  };
  summaries.set(data, state);
  return state;
}

/** How the runs of each went on the whole. The page of one automation reads the same. */
export const useAutomationRunSummaries = (
  automations: readonly Automation[],
  { enabled = true } = {},
): ReadonlyMap<string, AutomationRunSummaryState> =>
  useRunPages(automations, { limit: 20, enabled, isQuiet: true, describe: toSummaryState });

/** The same of one automation, for a card that asks only when it is drawn. */
export function useAutomationRunSummary(
  automation: Automation,
  { enabled = true } = {},
): AutomationRunSummaryState | undefined {
  const automations = useMemo(() => [automation], [automation]);
  return useAutomationRunSummaries(automations, { enabled }).get(automation.id);
}
