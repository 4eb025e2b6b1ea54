/*
 * Draws the latest runs of an automation as small bars, the oldest at the left and the newest at
 * the right, each a link with a tooltip. The track takes one reading of the clock and hands it to
 * every bar and tooltip, so that the height and the written duration agree. Colour and label both
 * follow from the badge status that getRunOutcome gives. The bars share a single tab stop, and the
 * track handles the arrow keys for all of them.
 */
import type { KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { Tooltip } from "#/components/shared/tooltip.tsx";
import { useNow } from "#/hooks/page/use-now.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { automationDetailPath } from "#/manifests/automation-routes.ts";
import type { AutomationRun } from "#/types/automation.ts";
import { getRunStatusLabelKey } from "#/utils/automations/run-labels.ts";
import { getRunOutcome, getRunTimestamp, isRunActive } from "#/utils/automations/run-outcome.ts";
import {
  formatRunDuration,
  getRunBarHeight,
  getRunBarTone,
  getRunDurationMs,
  type RunTone,
} from "#/utils/automations/run-summary.ts";
import { cn } from "#/utils/cn.ts";
import { formatRelativeTime } from "#/utils/data/format-relative-time.ts";

const MAX_BARS = 12;

/**
 * Typed as a full Record, so a new tone doesn't compile until it has a class here.
 */
const TONE_CLASSES: Record<RunTone, string> = {
  success: "bg-status-success",
  danger: "bg-status-error",
  warning: "bg-warning",
  running: "bg-status-success animate-pulse motion-reduce:animate-none",
  pending: "bg-[repeating-linear-gradient(45deg,var(--vq-muted)_0_1px,var(--vq-border)_1px_3px)]",
  muted: "bg-muted",
  border: "bg-border",
};

function RunActivityTooltip({ run, now }: { run: AutomationRun; now: number }) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { badgeStatus, summary } = getRunOutcome(run);
  const time = getRunTimestamp(run);
  const duration = formatRunDuration(getRunDurationMs(run, now));
  // A time or duration that is missing drops its row. The cast is needed because filter(Boolean)
  // doesn't narrow the type. The label also serves as the React key, so no two rows may share one.
  const rows = [
    time && [I18nKey.AUTOMATIONS$DETAIL$LAST_RUN, formatRelativeTime(time, i18n.language, t, now)],
    duration && [I18nKey.FEATURED_AUTOMATIONS$RUN_DURATION, duration],
  ].filter(Boolean) as [I18nKey, string][];
  return (
    <span className="flex flex-col gap-1 text-xs">
      <span className="text-contrast flex items-center gap-1.5 font-medium">
        <span className={cn("h-3 w-1 rounded-full", TONE_CLASSES[getRunBarTone(badgeStatus)])} />
        {t(getRunStatusLabelKey(badgeStatus))}
      </span>
      {rows.map(([label, value]) => (
        <span key={label} className="flex justify-between gap-4">
          <span className="text-muted">{t(label)}</span>
          <span className="text-contrast">{value}</span>
        </span>
      ))}
      {summary && <span className="text-text-secondary line-clamp-3">{summary}</span>}
    </span>
  );
}

type RunActivityBarProps = {
  automationId: string;
  run: AutomationRun;
  now: number;
  /**
   * True for exactly one bar of a track; the others get tabIndex -1 and can still be focused by
   * moveAlong.
   */
  isInTabOrder: boolean;
};

function RunActivityBar({ automationId, run, now, isInTabOrder }: RunActivityBarProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { badgeStatus } = getRunOutcome(run);
  // The link has the full height of the track, and only the span inside varies, so a short run is
  // as easy to hit as a long one.
  return (
    <Tooltip
      content={<RunActivityTooltip run={run} now={now} />}
      delay={200}
      closeDelay={80}
      offset={6}
      className="border-border bg-tertiary max-w-64 rounded-lg border px-3 py-2 shadow-lg"
    >
      <NavigationLink
        to={`${automationDetailPath(automationId)}?run=${encodeURIComponent(run.id)}`}
        aria-label={t(getRunStatusLabelKey(badgeStatus))}
        tabIndex={isInTabOrder ? 0 : -1}
        className="group/bar flex h-4.5 w-1.5 items-end outline-none"
      >
        <span
          style={{ height: getRunBarHeight(getRunDurationMs(run, now)) }}
          className={cn(
            "w-1 rounded-full transition-transform group-hover/bar:scale-y-115 group-focus-visible/bar:scale-y-115 motion-reduce:transition-none",
            "group-focus-visible/bar:ring-focus origin-bottom group-focus-visible/bar:ring-2",
            TONE_CLASSES[getRunBarTone(badgeStatus)],
          )}
        />
      </NavigationLink>
    </Tooltip>
  );
}

/** Dozens of tracks may stand on a page, so Tab stops once at each and the arrow keys do the rest. */
function moveAlong(event: KeyboardEvent<HTMLElement>): void {
  // Undefined for any other key, which leaves that key to the browser.
  const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
  if (!step || !(event.target instanceof HTMLElement)) return;
  // Document order equals the order on screen because the track is fixed to ltr, so +1 is always
  // one to the right.
  const bars = [...event.currentTarget.querySelectorAll("a")];
  // With three bars and the focus on the last, ArrowRight asks for index 3 and ArrowLeft on the
  // first for -1. Both are undefined, so the focus stops at the ends and doesn't wrap.
  const bar = bars[bars.indexOf(event.target as HTMLAnchorElement) + step];
  if (!bar) return;
  // Only once there is a bar to go to; otherwise the arrow key would also scroll.
  event.preventDefault();
  bar.focus();
}

type AutomationRunActivityTrackProps = {
  automationId: string;
  /** The newest first. */
  runs: readonly AutomationRun[];
  testId?: string;
};

/** A bar for each of the latest runs, as high as it was long. Each leads to its run. */
export function AutomationRunActivityTrack({
  automationId,
  runs,
  testId = "automation-run-activity",
}: AutomationRunActivityTrackProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Tells useNow whether any run is still active. It has to stay above the return for an empty
  // list, since hooks must run in the same order on each render.
  const now = useNow(runs.some(isRunActive));
  if (runs.length === 0) return null;
  // Cut first, then turned round: of 15 runs, indices 0 to 11 stay, and index 0, the newest, ends
  // up last. Reversing first would keep the oldest. The caller's array is left as it is.
  const shown = runs.slice(0, MAX_BARS).toReversed();
  // The count in the label is that of the bars shown, not of all runs. Preventing the default on
  // mouse down keeps a press from moving the focus to a bar or dragging the link; the click still
  // goes through. The newest bar is the one that Tab reaches.
  return (
    <div
      role="group"
      data-testid={testId}
      aria-label={t(I18nKey.FEATURED_AUTOMATIONS$RUN_ACTIVITY_LABEL, { count: shown.length })}
      // Time runs the same way in every language.
      dir="ltr"
      onKeyDown={moveAlong}
      onMouseDown={(event) => event.preventDefault()}
      className="relative flex h-4.5 shrink-0 items-end"
    >
      {shown.map((run, index) => (
        <RunActivityBar
          key={run.id}
          automationId={automationId}
          run={run}
          now={now}
          isInTabOrder={index === shown.length - 1}
        />
      ))}
    </div>
  );
}
