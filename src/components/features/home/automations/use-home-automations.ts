import { useQueries } from "@tanstack/react-query";
import { useMemo } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAutomationHealth } from "#/hooks/automations/use-automation-health.ts";
import { useHomeAutomationRunStates } from "#/hooks/automations/use-automation-run-states.ts";
import { automationQuery } from "#/hooks/automations/use-automation.ts";
import { useAutomations } from "#/hooks/automations/use-automations.ts";
import type { Automation } from "#/types/automation.ts";
import type { AutomationRunState } from "#/utils/automations/run-labels.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";

const MAX_LISTED = 20;

const UNKNOWN_RUNS: AutomationRunState = {
  latestRun: null,
  recentRuns: [],
  isLoading: true,
  isError: false,
};

/** The automations that the home page shows; null while there is nothing to show them from. */
export function useHomeAutomations(pinnedIds: readonly string[]) {
  const active = useActiveBackend();
  const isWell = useAutomationHealth().data?.status === "ok";
  const { data, isError } = useAutomations({ enabled: isWell });
  const loaded = data?.automations;

  // Beyond the first page, or gone.
  const missingIds = loaded ? pinnedIds.filter((id) => !loaded.some((one) => one.id === id)) : [];
  const lookups = useQueries({
    queries: missingIds.map((id) => ({ ...automationQuery(active, id), enabled: isWell })),
  });
  const found = lookups.flatMap(({ data: automation }) => automation ?? []);
  const goneIds = missingIds.filter((_id, index) =>
    isSdkHttpStatusError(lookups[index]?.error, 404),
  );

  const known = [...(loaded ?? []), ...found];
  const enabled = (loaded ?? []).filter((automation) => automation.enabled).slice(0, MAX_LISTED);
  const pinned = pinnedIds.flatMap((id) => known.find((one) => one.id === id && one.enabled) ?? []);
  const shown = uniqueById<Automation>([...enabled, ...pinned]);
  const signature = shown
    .map(({ id, last_triggered_at }) => `${id} ${last_triggered_at}`)
    .join("\n");
  // The same list as long as nothing in it has changed, or all runs would be looked at anew.
  // oxlint-disable-next-line react/exhaustive-deps
  const states = useHomeAutomationRunStates(useMemo(() => shown, [signature]));

  if (!isWell || isError || !loaded) return null;
  return {
    enabled,
    pinned,
    getState: (id: string): AutomationRunState => states.get(id) ?? UNKNOWN_RUNS,
    /** Pins of automations that were deleted. A backend that has none at all may just have lost them. */
    goneIds: loaded.length > 0 ? goneIds : [],
  };
}
