/*
 * Draws a run of steps as one line that opens to show them; the caller holds the open state and
 * supplies the content. The title follows what matters most at the moment: an unfinished session,
 * then the live step, then thinking, and once at rest the work that was done. While the group is
 * busy its title is also read out through a status element. The last start read out is remembered
 * outside the component, so that mounting the same start again does not repeat it.
 */
import { type ReactNode, useEffect, useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isObservationEvent, isUserRejectionEvent } from "#/utils/conversations/event-guards.ts";
import { ResultMark } from "../messages/result-mark.tsx";
import { TimeTooltip } from "../messages/time-tooltip.tsx";
import { getAcpToolCallStatus, getObservationResultStatus } from "../steps/event-status.ts";
import { PathLinksEnabledContext } from "../steps/event-title.tsx";
import { getEventTitle } from "../steps/event-title-and-details.tsx";
import { DisclosureButton } from "./disclosure-button.tsx";
import { countEventCategories, getSingleStep } from "./event-categories.ts";
import type { GroupRow, Step } from "./group-conversation-rows.ts";
import { getSessionLabel, getSessionLiveLabel } from "./session-labels.ts";

/** "Read 2 files, ran a command". */
function useSummary(steps: readonly Step[]): string {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return countEventCategories(steps)
    .map(({ key, count }, index) => {
      // Picks the grammatical form of each part. A first part with count 1 gets `single`, a later
      // one with 3 gets `continuation`, a later one with 1 gets `single_continuation`, and a first
      // one with 2 gets none.
      const forms = [count === 1 && "single", index > 0 && "continuation"].filter(Boolean);
      return t(key, { count, context: forms.join("_") || undefined });
    })
    .join(t(I18nKey.EVENT_GROUP$SUMMARY_SEPARATOR));
}

/** How far a start is that was read out last. */
let announcedStart: string | undefined;

/** The page on which a start begins gives way to its conversation's, which shows the same once more. */
function useIsAnnounced(start: string | undefined): boolean {
  // Keeps the value from the time of mounting. Read on each render instead, it would match the
  // start this component has just recorded and cut off its own announcement.
  const [announcedBefore] = useState(announcedStart);
  useEffect(() => {
    if (start) announcedStart = start;
  }, [start]);
  // A further phase has a different text than the one remembered, so it is read out as usual.
  return start !== undefined && start === announcedBefore;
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
  /** What the agent is at, or asks to be allowed. */
  liveStep?: Step;
  /** The agent works in this group. */
  isLive: boolean;
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  children: ReactNode;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const titleId = useId();
  const bodyId = useId();
  const summary = useSummary(steps);
  const single = getSingleStep(steps);

  // The first refusal both marks the line and lends it a title when nothing else can.
  const rejected = steps.find(({ event }) => isUserRejectionEvent(event));

  // The order is the rule here: each line is reached only if those above don't apply. A complete
  // session gives way to the steps and names the group only when there is nothing to sum up.
  function findTitle(): ReactNode {
    if (session && session.phase !== "complete") return t(getSessionLiveLabel(session));
    if (liveStep) return getEventTitle(liveStep.event, liveStep.action);
    if (isLive) return t(I18nKey.ACTION_MESSAGE$THINK);
    // A refused step names the group only when no work was counted, as with two refusals and
    // nothing else.
    const named = single ?? (summary ? undefined : rejected);
    if (named) return getEventTitle(named.event, named.action);
    return summary || t(session ? getSessionLabel(session) : I18nKey.THINKING$TITLE);
  }
  // It stands in a button.
  const title = <PathLinksEnabledContext value={false}>{findTitle()}</PathLinksEnabledContext>;
  // A starting session is busy even if the agent isn't live, and a failed one is not, even if it
  // is.
  const isBusy =
    session?.phase === "pending" ||
    session?.phase === "connecting" ||
    (isLive && session?.phase !== "failed");
  // The id and the label together stand for one phase of one start, so each phase can be read out
  // in its turn.
  const isAnnounced = useIsAnnounced(
    session && isBusy ? `${session.id} ${getSessionLiveLabel(session)}` : undefined,
  );
  const results = steps.map(({ event }) =>
    isObservationEvent(event) ? getObservationResultStatus(event) : getAcpToolCallStatus(event),
  );
  // An error outweighs a timeout wherever it stands: [timeout, error] gives error.
  const result =
    results.find((status) => status === "error") ?? results.find((status) => status === "timeout");

  // The body exists only while open, so `aria-controls` is left out when it would point at
  // nothing. The status element stays mounted and only its text changes, which is what screen
  // readers pick up.
  return (
    <div data-testid="event-group" className="flex flex-col">
      <TimeTooltip timestamp={single?.event.timestamp}>
        <DisclosureButton
          title={<span id={titleId}>{title}</span>}
          isOpen={isOpen}
          isBusy={isBusy}
          aria-label={t(isOpen ? I18nKey.EVENT_GROUP$COLLAPSE : I18nKey.EVENT_GROUP$EXPAND)}
          aria-controls={isOpen ? bodyId : undefined}
          onClick={() => onOpenChange(!isOpen)}
        >
          {/* While the agent is at a step, the title is that step's. */}
          {!liveStep && !isLive && <ResultMark status={result} />}
          {rejected && <span className="text-danger shrink-0">{t(I18nKey.EVENT$REJECTED)}</span>}
        </DisclosureButton>
      </TimeTooltip>
      <span role="status" aria-atomic className="sr-only">
        {isBusy && !isAnnounced && title}
      </span>
      {isOpen && (
        <div
          id={bodyId}
          role="region"
          aria-labelledby={titleId}
          className="border-border-subtle divide-border-subtle ms-1.5 mt-1 flex flex-col divide-y border-s ps-4 *:py-1.5"
        >
          {children}
        </div>
      )}
    </div>
  );
}
