import { useMemo } from "react";
import { useFollowTriggeredRuns } from "#/hooks/automations/automation-runs-query.ts";
import {
  useAutomationPermissions,
  useCurrentAutomationUserId,
} from "#/hooks/automations/use-automation-permissions.ts";
import { useAutomationRunSummaries } from "#/hooks/automations/use-automation-run-states.ts";
import { useAutomationTags } from "#/hooks/automations/use-automation-tags.ts";
import { useAutomations } from "#/hooks/automations/use-automations.ts";
import { useFactoriesSupport } from "#/hooks/factories/use-factories.ts";
import type { AutomationListPageSpec } from "#/manifests/automation-interface-manifest.ts";
import type { Automation } from "#/types/automation.ts";
import { isDraftAutomation } from "#/utils/automations/automation-state.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";
import {
  type AutomationListFilters,
  filterAutomations,
  isNarrowed,
  sortAutomations,
} from "./automation-filters.ts";

type DashboardOptions = {
  factoryId: string | undefined;
  /** Without it the backend's order stays, and nobody asks for the runs. */
  spec: AutomationListPageSpec | null;
  filters: AutomationListFilters;
  showsFactories: boolean;
  enabled: boolean;
};

const NONE: Automation[] = [];

/** The figures above the list are those of so many automations at most: each has to be asked. */
const MAX_COUNTED = 50;

/** The automations that the page lists, and those over which it counts. */
export function useDashboardAutomations({
  factoryId,
  spec,
  filters,
  showsFactories,
  enabled,
}: DashboardOptions) {
  const { canManage } = useAutomationPermissions();
  const currentUserId = useCurrentAutomationUserId();
  const factories = useFactoriesSupport();
  const canHideFactories = !factoryId && factories.isSupported;
  const hidesFactories = canHideFactories && !showsFactories;

  const { created_by, tag } = filters;
  const runAs = currentUserId !== null && created_by !== "all" ? created_by : undefined;
  const readsAll = isNarrowed(filters);
  const list = useAutomations({
    runAs,
    tag: tag ?? undefined,
    factoryId,
    inFactory: hidesFactories ? false : undefined,
    enabled: enabled && !factories.isLoading,
    // What is looked for, or comes first by name, may stand on any page.
    readsAll,
  });
  const scope = useAutomations({ factoryId, enabled });
  const { data: tagCounts } = useAutomationTags({ enabled: enabled && spec !== null });

  const listed = list.data?.automations ?? NONE;
  const inScope = scope.data?.automations ?? NONE;
  useFollowTriggeredRuns(listed);

  const { counted, candidates } = useMemo(() => {
    const isShown = (automation: Automation) =>
      !isDraftAutomation(automation) && !(hidesFactories && automation.factory_id);
    return {
      counted: inScope.slice(0, MAX_COUNTED).filter(isShown),
      candidates: listed.filter(isShown),
    };
  }, [inScope, listed, hidesFactories]);

  // There may be hundreds. Each card asks for its own runs, and only these need those of all.
  const needsAllRuns = filters.status === "failing" || filters.sort === "runs";
  const asked = useMemo(
    () => (needsAllRuns ? uniqueById([...counted, ...candidates]) : counted),
    [needsAllRuns, counted, candidates],
  );
  const states = useAutomationRunSummaries(asked, { enabled: enabled && spec !== null });
  const automations = useMemo(() => {
    const found = filterAutomations(candidates, filters, states, currentUserId);
    return spec ? sortAutomations(found, filters.sort ?? spec.sort.default, states) : found;
  }, [candidates, filters, states, currentUserId, spec]);

  const hasHidden =
    hidesFactories &&
    inScope.some((automation) => automation.factory_id && !isDraftAutomation(automation));
  const draftCount = inScope.filter(isDraftAutomation).length;
  return {
    canManage,
    currentUserId,
    tags: tagCounts?.map((count) => count.tag) ?? [],
    hasFactories: factories.isSupported,
    canHideFactories,
    list,
    states,
    /** Null while they are being read. */
    counted: scope.data ? counted : null,
    /** More than are counted. */
    hasUncounted: (scope.data?.total ?? 0) > MAX_COUNTED,
    automations,
    isEmpty: scope.data !== undefined && !scope.isError && scope.data.total <= draftCount,
    /** All there are belong to factories, which the list hides. */
    isAllHidden: hasHidden && runAs === undefined && tag === null && listed.length === 0,
    /** Some belong to factories, which the list hides. */
    hasHidden,
    /** More may still turn up. */
    isSearching:
      readsAll &&
      !list.isError &&
      (list.hasNextPage ||
        list.isPlaceholderData ||
        (needsAllRuns && asked.some(({ id }) => states.get(id)?.isLoading))),
  };
}
