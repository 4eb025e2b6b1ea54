/*
 * Draws a pinned automation as a card with its prompt, schedule, recent runs and figures. The card
 * doesn't reorder anything itself: dragging and arrow keys are reported through `drag`, and the
 * owner answers with new props that say whether this card is being dragged and where to draw the
 * drop mark. Run data comes in through `state`, and what is looked up here is the title of the
 * latest run's conversation.
 */
import { GripVertical, SquareArrowOutUpRight } from "lucide-react";
import type { DragEvent, KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { buildAutomationMetaPills } from "#/components/blocks/automations/automation-meta-pills.tsx";
import { AutomationRunActivityTrack } from "#/components/blocks/automations/automation-run-activity-track.tsx";
import { AutomationRunNote } from "#/components/blocks/automations/automation-run-note.tsx";
import { AutomationRunStats } from "#/components/blocks/automations/automation-run-stats.tsx";
import { SkillCardPillRow } from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useUserConversation } from "#/hooks/conversations/use-user-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getAutomationListPageSpec } from "#/manifests/automation-interface.ts";
import { automationDetailPath } from "#/manifests/automation-routes.ts";
import type { Automation, AutomationRun } from "#/types/automation.ts";
import { describeSchedule } from "#/utils/automations/describe-schedule.ts";
import type { AutomationRunState } from "#/utils/automations/run-labels.ts";
import { getRunOutcome, isRunActive } from "#/utils/automations/run-outcome.ts";
import { toAutomationRunSummaryState } from "#/utils/automations/run-summary.ts";
import type { DropPosition } from "#/utils/automations/pinned-automations.ts";
import { isMirrored } from "#/utils/browser/scroll-fade-state.ts";
import { extensionModuleCardSurfaceClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { HomeAutomationMenu, type PinChoice } from "./home-automation-menu.tsx";

/** What the run has said and done can be read there. Its name is mostly the automation's. */
function RunConversation({ run }: { run: AutomationRun }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // A run may have no conversation. The lookup is still called, as hooks must be, with null in
  // place of the id.
  const id = run.conversation_id ?? null;
  const title = useUserConversation(id).data?.title;
  // The notice is for a run that is COMPLETED or FAILED and has no summary. FAILED with a summary,
  // or any other status, gives `false`, for which React renders nothing.
  if (!id) {
    // Why it has failed tells more.
    const tellsNothing =
      (run.status === "COMPLETED" || run.status === "FAILED") && !getRunOutcome(run).summary;
    return (
      tellsNothing && (
        <span className="text-muted shrink-0">{t(I18nKey.AUTOMATIONS$DETAIL$NO_CONVERSATION)}</span>
      )
    );
  }
  // The link shows just an icon and takes its accessible name from the title, so it waits for the
  // title and stays away if there is none.
  if (!title) return null;
  return (
    <NavigationLink
      to={`/conversations/${encodeURIComponent(id)}`}
      title={title}
      aria-label={title}
      className="text-muted hover:text-contrast focus-visible:text-contrast flex h-5 shrink-0 items-center"
    >
      <SquareArrowOutUpRight className="size-3" aria-hidden />
    </NavigationLink>
  );
}

/** Up and to the start goes to the card before, in the direction of the text. */
function getKeyStep(event: KeyboardEvent<HTMLElement>): -1 | 0 | 1 {
  // In mirrored text the start is on the right, so ArrowRight gives -1 there and ArrowLeft 1;
  // otherwise it is the other way round.
  const toStart = isMirrored(event.currentTarget) ? "ArrowRight" : "ArrowLeft";
  if (event.key === "ArrowUp" || event.key === toStart) return -1;
  // The arrow towards the start has already returned, so of Left and Right just the one towards
  // the end gets this far and gives 1, like ArrowDown. Other keys give 0.
  return /^Arrow(Down|Left|Right)$/.test(event.key) ? 1 : 0;
}

/**
 * What the owner of the order provides for each card. `onStart` and `onEnd` are called on the card
 * being dragged, `onOver` and `onDrop` on the one under the pointer, so the owner has to remember
 * which card was picked up.
 */
type CardDrag = {
  isDragged: boolean;
  /** Where the dragged card would go. */
  dropPosition: DropPosition | null;
  onStart: () => void;
  /**
   * Gets the event as it is. The browser permits a drop only where `dragover` has its default
   * prevented, and the card leaves that to this handler.
   */
  onOver: (event: DragEvent<HTMLElement>) => void;
  onDrop: () => void;
  /**
   * The browser sends this after a drop as well as after a drag given up, so it is the place to
   * clear what `onStart` has set.
   */
  onEnd: () => void;
  /**
   * Moves the card by keyboard: -1 is one place towards the front, 1 one towards the back. A step
   * of 0 is never passed on.
   */
  onStep: (step: -1 | 1) => void;
};

type PinnedAutomationCardProps = {
  automation: Automation;
  state: AutomationRunState;
  pin: PinChoice;
  drag: CardDrag;
};

export function PinnedAutomationCard({ automation, state, pin, drag }: PinnedAutomationCardProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { id, name, prompt, trigger } = automation;
  const { latestRun, recentRuns } = state;
  // Whether the figures appear hangs on this: without a page spec there are no captions, and the
  // row of figures is left out.
  const stats = getAutomationListPageSpec(t)?.insights.stats;
  // A trigger that can't be put as a schedule is shown by its bare type, untranslated.
  const schedule = describeSchedule(trigger, t, i18n.language) ?? trigger.type;
  // The whole card accepts a drop, but a drag begins in the head row alone, beside the menu. The
  // drop mark is a thin bar set at the start or end side, so it follows the direction of the text.
  return (
    <li
      data-testid={`pinned-automation-card-${id}`}
      onDragOver={drag.onOver}
      onDrop={(event) => {
        // Keeps the browser from acting on the dropped text by itself.
        event.preventDefault();
        drag.onDrop();
      }}
      className={cn(
        extensionModuleCardSurfaceClassName,
        "relative flex min-w-0 flex-col gap-3 p-4 text-sm",
        drag.isDragged && "opacity-50",
        drag.dropPosition &&
          "before:bg-focus before:absolute before:inset-y-0 before:w-0.5 before:rounded-full",
        drag.dropPosition === "before" && "before:-start-1.75",
        drag.dropPosition === "after" && "before:-end-1.75",
      )}
    >
      <div className="flex min-w-0 items-center gap-1">
        <div
          draggable
          data-testid={`pinned-automation-drag-${id}`}
          onDragStart={({ dataTransfer, currentTarget }) => {
            // Some browsers don't begin a drag that carries no data.
            dataTransfer.setData("text/plain", id);
            dataTransfer.effectAllowed = "move";
            // Only the head row is draggable, so by default the browser would show just that row
            // under the pointer. The whole card is set as the picture instead, held 24 pixels in
            // from its left and top edges.
            const card = currentTarget.closest("li");
            if (card) dataTransfer.setDragImage(card, 24, 24);
            drag.onStart();
          }}
          onDragEnd={drag.onEnd}
          className="flex min-w-0 flex-1 cursor-grab items-center gap-1 active:cursor-grabbing"
        >
          <button
            type="button"
            aria-label={t(I18nKey.FEATURED_AUTOMATIONS$REORDER_HANDLE, { name })}
            onKeyDown={(event) => {
              const step = getKeyStep(event);
              // Leaves other keys alone, so that Tab still moves the focus on.
              if (step === 0) return;
              // Arrow keys would scroll the page while the card moves.
              event.preventDefault();
              drag.onStep(step);
            }}
            className={cn(
              formControlMutedIconButtonClassName,
              "-ms-1.5 size-6 shrink-0 cursor-grab rounded-md",
            )}
          >
            <GripVertical className="size-3.5" aria-hidden />
          </button>
          <h3 className="text-contrast flex min-w-0 font-medium">
            <NavigationLink
              to={automationDetailPath(id)}
              title={t(I18nKey.FEATURED_AUTOMATIONS$VIEW_DETAILS)}
              // The card is dragged, not the address.
              draggable={false}
              className="flex min-w-0 underline-offset-2 hover:underline focus-visible:underline"
            >
              <bdi className="truncate">{name}</bdi>
            </NavigationLink>
          </h3>
        </div>
        <HomeAutomationMenu
          automation={automation}
          latestRun={latestRun}
          pin={pin}
          buttonTestId={`pinned-automation-menu-button-${id}`}
        />
      </div>
      {prompt && (
        <p dir="auto" className="text-muted line-clamp-2 wrap-anywhere">
          {prompt}
        </p>
      )}
      <div className="mt-auto flex min-w-0 items-center gap-3">
        <div className="min-w-0 flex-1">
          <SkillCardPillRow
            testId={`pinned-automation-pills-${id}`}
            pills={buildAutomationMetaPills(automation, schedule)}
          />
        </div>
        <AutomationRunActivityTrack
          automationId={id}
          runs={recentRuns}
          testId={`pinned-automation-activity-${id}`}
        />
      </div>
      <AutomationRunNote
        state={state}
        // The line is short: what has ended tells more by its summary.
        showsStatus={isRunActive(latestRun)}
      >
        {latestRun && <RunConversation run={latestRun} />}
      </AutomationRunNote>
      {stats && <AutomationRunStats state={toAutomationRunSummaryState(state)} captions={stats} />}
    </li>
  );
}
