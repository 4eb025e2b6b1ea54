import { ChevronRight, TriangleAlert } from "lucide-react";
import { type ReactNode, useId } from "react";
import { useTranslation } from "react-i18next";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { Tooltip } from "#/components/shared/tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isObservationEvent, isUserRejectionEvent } from "#/utils/event-guards.ts";
import { cn } from "#/utils/utils.ts";
import { getObservationResultStatus } from "#/components/features/chat/steps/event-status.ts";
import { formatAbsoluteTimestamp } from "#/components/features/chat/steps/event-timestamps.ts";
import { getEventTitle } from "#/components/features/chat/steps/event-title-and-details.tsx";
import { countEventCategories, getSingleStep } from "./event-categories.ts";
import type { GroupRow, Step } from "./group-conversation-rows.ts";
import { getSessionLabel, getSessionLiveLabel } from "./session-labels.ts";

/** "Read 2 files, ran a command". */
function useSummary(steps: readonly Step[]): string {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return countEventCategories(steps)
    .map(({ key, count }, index) => {
      const forms = [count === 1 && "single", index > 0 && "continuation"].filter(Boolean);
      return t(key, { count, context: forms.join("_") || undefined });
    })
    .join(t(I18nKey.EVENT_GROUP$SUMMARY_SEPARATOR));
}

/** One line for a run of steps, which opens to show them. */
export function EventGroup({
  row: { steps, session },
  liveStep,
  isLive,
  isOpen,
  onOpenChange,
  children,
}: {
  row: GroupRow;
  /** What the agent is at. */
  liveStep?: Step;
  /** The agent works in this group. */
  isLive: boolean;
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  children: ReactNode;
}) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const bodyId = useId();
  const summary = useSummary(steps);
  const single = getSingleStep(steps);

  function findTitle(): ReactNode {
    if (session && session.phase !== "complete") return t(getSessionLiveLabel(session));
    if (isLive) {
      return liveStep
        ? getEventTitle(liveStep.event, liveStep.action)
        : t(I18nKey.ACTION_MESSAGE$THINK);
    }
    if (single) return getEventTitle(single.event, single.action);
    return summary || t(session ? getSessionLabel(session) : I18nKey.THINKING$TITLE);
  }
  const title = findTitle();
  const isBusy =
    session?.phase === "pending" ||
    session?.phase === "connecting" ||
    (isLive && session?.phase !== "failed");
  const hasTimedOut =
    single &&
    isObservationEvent(single.event) &&
    getObservationResultStatus(single.event) === "timeout";
  const time = single && formatAbsoluteTimestamp(single.event.timestamp, i18n.language);

  return (
    <div data-testid="event-group" className="flex flex-col">
      <Tooltip content={time} isDisabled={!time} placement="top-start">
        <button
          type="button"
          aria-label={t(isOpen ? I18nKey.EVENT_GROUP$COLLAPSE : I18nKey.EVENT_GROUP$EXPAND)}
          aria-describedby={`${bodyId}-title`}
          aria-expanded={isOpen}
          aria-controls={isOpen ? bodyId : undefined}
          onClick={() => onOpenChange(!isOpen)}
          className="text-muted hover:text-foreground flex w-fit max-w-full cursor-pointer items-center gap-1.5 py-0.5 text-left text-sm"
        >
          {isBusy && (
            <LoadingSpinner
              size="small"
              className="size-3.5 shrink-0"
              outerClassName="size-3.5 motion-reduce:animate-none"
            />
          )}
          <span id={`${bodyId}-title`} className="truncate">
            {title}
          </span>
          <ChevronRight
            aria-hidden
            size={14}
            className={cn("shrink-0 transition-transform", isOpen && "rotate-90")}
          />
          {hasTimedOut && <TriangleAlert aria-hidden size={14} className="text-warning shrink-0" />}
          {single && isUserRejectionEvent(single.event) && (
            <span className="text-danger shrink-0">{t(I18nKey.EVENT$REJECTED)}</span>
          )}
        </button>
      </Tooltip>
      <span role="status" aria-atomic className="sr-only">
        {isBusy && title}
      </span>
      {isOpen && (
        <div
          id={bodyId}
          role="region"
          aria-labelledby={`${bodyId}-title`}
          className="border-border-subtle divide-border-subtle mt-1 flex flex-col divide-y border-l pl-4 *:py-1.5"
        >
          {children}
        </div>
      )}
    </div>
  );
}
