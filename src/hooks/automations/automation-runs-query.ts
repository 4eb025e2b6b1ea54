/*
 * Reads the runs of automations and keeps them fresh. The query compares each new page with the
 * cached one and invalidates the conversation lists when they differ. whileRunsAreActive supplies
 * a polling interval, while useFollowTriggeredRuns invalidates the runs of an automation whose
 * trigger time has changed.
 */
import { type Query, queryOptions, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { AUTOMATION_RUNS_QUERY_KEY, CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import type { Automation, AutomationRunPage } from "#/types/automation.ts";
import { isRunActive } from "#/utils/automations/run-outcome.ts";

/**
 * Boils a page down to one line per run, with conversation id and status, so a change in other
 * fields doesn't count.
 */
const describeConversations = ({ runs }: AutomationRunPage): string =>
  runs.map(({ conversation_id, status }) => `${conversation_id} ${status}`).join("\n");

/** One page of an automation's runs. All who show it share what was read. */
export const automationRunsQuery = (
  active: ActiveBackend,
  automationId: string,
  { limit, offset = 0 }: { limit: number; offset?: number },
  takeTurn = <Result>(task: () => Promise<Result>) => task(),
) =>
  queryOptions({
    queryKey: [
      ...AUTOMATION_RUNS_QUERY_KEY,
      automationId,
      { limit, offset },
      active.backend.id,
      active.orgId,
    ],
    queryFn: ({ client, queryKey, signal }) =>
      takeTurn(async () => {
        // takeTurn may hold the task back; a query cancelled meanwhile stops here, before its
        // request.
        signal.throwIfAborted();
        const service = connect(active, AutomationService);
        const page = await service.listAutomationRuns(automationId, { limit, offset });
        // Has to be looked up before the return, which puts the new page in its place. On a first
        // read it is undefined, and the lists are left alone.
        const known = client.getQueryData<AutomationRunPage>(queryKey);
        // Beside automations, nothing else reads the list of conversations again.
        if (known && describeConversations(known) !== describeConversations(page)) {
          void client.invalidateQueries({ queryKey: CONVERSATION_QUERY_KEYS.lists });
        }
        return page;
      }),
    staleTime: 60_000,
  });

/** Asks again only while there is something to wait for. */
export const whileRunsAreActive =
  (interval: number) =>
  ({ state }: Pick<Query<AutomationRunPage>, "state">) =>
    state.data?.runs.some(isRunActive) ? interval : false;

/** Reads the runs anew of those that a schedule or an event has started meanwhile. */
export function useFollowTriggeredRuns(automations: readonly Automation[]): void {
  const queryClient = useQueryClient();
  const triggeredAt = useRef(new Map<string, string | null | undefined>());
  useEffect(() => {
    for (const { id, last_triggered_at } of automations) {
      // has() tells a first sighting from a change: a new id is only recorded, but a recorded null
      // followed by a time is news.
      const isNews =
        triggeredAt.current.has(id) && triggeredAt.current.get(id) !== last_triggered_at;
      triggeredAt.current.set(id, last_triggered_at);
      if (isNews) {
        void queryClient.invalidateQueries({ queryKey: [...AUTOMATION_RUNS_QUERY_KEY, id] });
      }
    }
  }, [automations, queryClient]);
}
