/*
 * Turns a flat list of runs into days with display rows. groupRunsByDay first collects the runs by
 * local calendar day, then passes the runs of a day through foldSuccessStreaks unless everything
 * is to be shown. Folding thus works within a day: a streak that crosses midnight counts anew.
 */
import type { AutomationRun } from "#/types/automation.ts";
import { isSuccessfulRun } from "#/utils/automations/run-outcome.ts";
import { isInvalidTimestamp } from "#/utils/data/format-relative-time.ts";

type RunListRow =
  | { kind: "run"; run: AutomationRun }
  /** Successes that tell nothing new. */
  | { kind: "collapsed"; runs: [AutomationRun, ...AutomationRun[]] };

export type RunDay = { key: string; label: string; rows: RunListRow[] };

/**
 * Also the offset at which the foldable rest of a streak begins.
 */
const SUCCESS_STREAK_VISIBLE = 5;

const toRow = (run: AutomationRun): RunListRow => ({ kind: "run", run });

/**
 * Walks streak by streak and keeps the order. In "+++++++-" the first pass covers 0 to 7, shows
 * five runs and folds two; the second shows the failure.
 */
function foldSuccessStreaks(
  runs: readonly AutomationRun[],
  neededIds: ReadonlySet<string>,
): RunListRow[] {
  const rows: RunListRow[] = [];
  for (let start = 0; start < runs.length;) {
    // Index of the first run from start on that isn't a success. If that is start itself, the
    // Math.max below still moves on by one; otherwise the loop would never end.
    const next = runs.findIndex((run, index) => index >= start && !isSuccessfulRun(run));
    // What is no success stands for itself.
    const end = Math.max(next === -1 ? runs.length : next, start + 1);
    // A single run beyond the fifth isn't folded, since the fold would take a row as well. A
    // needed id in this rest keeps the whole streak open; one among the first five is visible
    // anyway.
    const [first, ...others] = runs.slice(start + SUCCESS_STREAK_VISIBLE, end);
    const isFolded =
      first && others.length > 0 && ![first, ...others].some(({ id }) => neededIds.has(id));
    const shownEnd = isFolded ? start + SUCCESS_STREAK_VISIBLE : end;
    rows.push(...runs.slice(start, shownEnd).map(toRow));
    if (isFolded) rows.push({ kind: "collapsed", runs: [first, ...others] });
    start = end;
  }
  return rows;
}

/**
 * Runs, the newest first, under the days on which they began. Long rows of successes are folded, but
 * for those with a run that is needed.
 */
export function groupRunsByDay(
  runs: readonly AutomationRun[],
  language: string,
  { neededIds, showsAll }: { neededIds: ReadonlySet<string>; showsAll: boolean },
  now = new Date(),
): RunDay[] {
  // A Map keeps insertion order, so the days come out in the order in which the runs first name
  // them.
  const days = new Map<string, { date: Date; runs: AutomationRun[] }>();
  for (const run of runs) {
    // A run without a usable time, such as a pending one, counts as begun now and lands under
    // today.
    const date = isInvalidTimestamp(run.started_at) ? now : new Date(run.started_at ?? "");
    const day = days.get(date.toDateString());
    if (day) day.runs.push(run);
    else days.set(date.toDateString(), { date, runs: [run] });
  }
  // The year joins the label just where it differs from that of now.
  return [...days].map(([key, { date, runs: runsOfDay }]) => ({
    key,
    label: date.toLocaleDateString(language, {
      weekday: "long",
      month: "long",
      day: "numeric",
      ...(date.getFullYear() !== now.getFullYear() && { year: "numeric" }),
    }),
    rows: showsAll ? runsOfDay.map(toRow) : foldSuccessStreaks(runsOfDay, neededIds),
  }));
}
