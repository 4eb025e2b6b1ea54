/*
 * Decides which automations a list shows and in what order. An automation passes filterAutomations
 * only if the search, status, trigger, creator and tag tests all let it through; sortAutomations
 * orders a list by one of the SORTS. Both find an automation's runs by its id in the same
 * RunSummaryStates map, so runs that aren't known yet make its status "unknown" and sort it as
 * having none. Both return new arrays and leave the given one as it was.
 */
import type {
  DASHBOARD_FILTER_VALUES,
  DashboardFilterId,
  DashboardSort,
} from "#/manifests/automation-interface-manifest.ts";
import type { Automation } from "#/types/automation.ts";
import { isFailingRun, isRunActive, isSuccessfulRun } from "#/utils/automations/run-outcome.ts";
import type { AutomationRunSummaryState } from "#/utils/automations/run-summary.ts";

/** How the runs went of each automation, by its id. */
export type RunSummaryStates = ReadonlyMap<string, AutomationRunSummaryState>;

type AutomationStatus = "healthy" | "failing" | "running" | "never-run" | "disabled" | "unknown";

export function getAutomationStatus(
  { enabled }: Automation,
  state: AutomationRunSummaryState | undefined,
): AutomationStatus {
  // Comes before any look at the runs: a disabled automation whose last run failed is "disabled",
  // so the failing filter leaves it out.
  if (!enabled) return "disabled";
  // A summary may be there while the state reports an error or loading; it isn't relied on then.
  if (!state?.summary || state.isError || state.isLoading) return "unknown";
  const { latestRun } = state.summary;
  if (!latestRun) return "never-run";
  if (isFailingRun(latestRun)) return "failing";
  if (isRunActive(latestRun)) return "running";
  // A latest run that is neither failing, active nor successful ends as "unknown", not as
  // "healthy".
  return isSuccessfulRun(latestRun) ? "healthy" : "unknown";
}

type FilterValues = {
  [Id in DashboardFilterId]: (typeof DASHBOARD_FILTER_VALUES)[Id][number];
};

export type AutomationListFilters = FilterValues & {
  search: string;
  tag: string | null;
  /** Null for the usual one. */
  sort: DashboardSort | null;
};

/** Lets all automations through. */
export const NO_FILTERS: Omit<AutomationListFilters, "sort"> = {
  search: "",
  status: "all",
  trigger: "all",
  created_by: "all",
  tag: null,
};

/** Whether anything is looked for, or to come first. */
export const isNarrowed = (filters: AutomationListFilters): boolean =>
  Object.entries({ ...NO_FILTERS, sort: null }).some(
    ([name, value]) => filters[name as keyof AutomationListFilters] !== value,
  );

function matchesSearch(automation: Automation, search: string): boolean {
  const { name, prompt, repositories = [], repository, model } = automation;
  const texts = [name, prompt, ...repositories.map(({ url }) => url), repository, model];
  // Only the texts are lowered here, so search must come in lower case, as filterAutomations hands
  // it over. A missing text gives undefined, which counts as no match.
  return texts.some((text) => text?.toLowerCase().includes(search));
}

type Test = (automation: Automation, state: AutomationRunSummaryState | undefined) => boolean;

/** What each value lets through; one that isn't here lets all through. */
const TESTS: { [Id in "status" | "trigger"]: Partial<Record<FilterValues[Id], Test>> } = {
  status: {
    // Asks only for the switch, so an enabled automation that fails or has never run is let
    // through too.
    active: ({ enabled }) => enabled,
    failing: (automation, state) => getAutomationStatus(automation, state) === "failing",
    disabled: ({ enabled }) => !enabled,
  },
  trigger: {
    event: ({ trigger }) => trigger.type === "event",
    // Whatever isn't an event trigger counts as a schedule, so the two values together cover all
    // automations.
    schedule: ({ trigger }) => trigger.type !== "event",
  },
};

function isCreatedBy(
  { run_as_kind, user_id }: Automation,
  creator: FilterValues["created_by"],
  currentUserId: string | null,
): boolean {
  // Without a known user nobody's automations can be told apart, so all pass, whatever creator was
  // chosen.
  if (creator === "all" || currentUserId === null) return true;
  // If either side is "service", both must be. An automation run by a service account is thus
  // never listed as "me", even if its user_id is the current user's.
  if (creator === "service" || run_as_kind === "service") {
    return creator === "service" && run_as_kind === "service";
  }
  // Compares two yes-or-no answers. For user "a" and an automation of "b" the left side is false:
  // "me" gives false === true and drops it, the remaining choice gives false === false and keeps
  // it.
  return (user_id === currentUserId) === (creator === "me");
}

function getLastRunTime({ id, last_triggered_at }: Automation, states: RunSummaryStates): number {
  const started = states.get(id)?.summary?.latestRun?.started_at;
  // A time that is missing or can't be read parses to NaN, which would make the comparison a tie
  // with any other automation; 0 puts it after those that have run.
  return Date.parse(started ?? last_triggered_at ?? "") || 0;
}

const SORTS: Record<
  DashboardSort,
  (states: RunSummaryStates) => (first: Automation, second: Automation) => number
> = {
  "last-run": (states) => (first, second) =>
    getLastRunTime(second, states) - getLastRunTime(first, states),
  runs: (states) => (first, second) =>
    (states.get(second.id)?.summary?.total ?? 0) - (states.get(first.id)?.summary?.total ?? 0),
  name: () => (first, second) => first.name.localeCompare(second.name),
};

export function filterAutomations(
  automations: readonly Automation[],
  filters: AutomationListFilters,
  states: RunSummaryStates,
  currentUserId: string | null,
): Automation[] {
  const { status, trigger, created_by, tag } = filters;
  // Lowered once here rather than for each automation.
  const search = filters.search.toLowerCase();
  return automations.filter((automation) => {
    const state = states.get(automation.id);
    return (
      (search === "" || matchesSearch(automation, search)) &&
      (TESTS.status[status]?.(automation, state) ?? true) &&
      (TESTS.trigger[trigger]?.(automation, state) ?? true) &&
      isCreatedBy(automation, created_by, currentUserId) &&
      (tag === null || (automation.tags?.includes(tag) ?? false))
    );
  });
}

/** Those that come out even stay in the backend's order. */
export const sortAutomations = (
  automations: readonly Automation[],
  sort: DashboardSort,
  states: RunSummaryStates,
): Automation[] => automations.toSorted(SORTS[sort](states));
