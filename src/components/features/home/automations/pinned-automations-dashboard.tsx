/*
 * Shows the pinned automations as a grid of cards that can be reordered by dragging or step by
 * step. The parent owns the list and its order; this component keeps only whether the list is
 * unfolded and the state of the drag under way. A drag runs through the callbacks given to each
 * card: the start notes the dragged id, each move over a card updates the target, and the drop
 * hands both to the pins hook before the drag state is cleared.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { useHomePinnedAutomations } from "#/hooks/automations/use-home-pinned-automations.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";
import { type DropPosition, getDropPosition } from "#/utils/automations/pinned-automations.ts";
import type { AutomationRunState } from "#/utils/automations/run-labels.ts";
import { Typography } from "#/ui/typography.tsx";
import { isMirrored } from "#/utils/browser/scroll-fade-state.ts";
import { moreButtonClassName } from "./more-button-class.ts";
import { PinnedAutomationCard } from "./pinned-automation-card.tsx";

/**
 * With seven automations, six cards and the button to unfold the rest are shown; with exactly six
 * there is no button.
 */
const SHOWN_AT_FIRST = 6;

type PinnedAutomationsDashboardProps = {
  automations: readonly Automation[];
  getState: (id: string) => AutomationRunState;
  pins: ReturnType<typeof useHomePinnedAutomations>;
};

/** What the user always wants to see, in his order. */
export function PinnedAutomationsDashboard({
  automations,
  getState,
  pins,
}: PinnedAutomationsDashboardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [showsAll, setShowsAll] = useState(false);
  const [draggedId, setDraggedId] = useState<string | null>(null);
  const [target, setTarget] = useState<{ id: string; position: DropPosition } | null>(null);
  // Has to stay below the hooks, which React needs to be called in the same order on each render.
  if (automations.length === 0) return null;
  const shown = showsAll ? automations : automations.slice(0, SHOWN_AT_FIRST);

  // Runs after a drop and also when a drag ends elsewhere, so that no card keeps its dragged look
  // or drop mark.
  function endDrag(): void {
    setDraggedId(null);
    setTarget(null);
  }

  return (
    <section
      data-testid="pinned-automations-dashboard"
      aria-label={t(I18nKey.FEATURED_AUTOMATIONS$PINNED_DASHBOARD_LABEL)}
      className="mb-12 flex flex-col gap-3"
    >
      <Typography.H2 className="text-base font-medium">
        {t(I18nKey.FEATURED_AUTOMATIONS$PINNED_TITLE)}
      </Typography.H2>
      <ul className="grid grid-cols-1 gap-3 sm:grid-cols-2">
        {shown.map((automation, index) => {
          const { id } = automation;
          return (
            <PinnedAutomationCard
              key={id}
              automation={automation}
              state={getState(id)}
              pin={{
                isPinned: true,
                // First the menu gives the focus back, which then goes on to the next card.
                onToggle: pins.canPin ? () => setTimeout(() => pins.togglePin(id)) : undefined,
              }}
              drag={{
                isDragged: draggedId === id,
                dropPosition: target?.id === id && draggedId !== id ? target.position : null,
                onStart: () => setDraggedId(id),
                onEnd: endDrag,
                onOver(event) {
                  // Without a dragged card, the thing moved over is something else, such as a
                  // file. The browser's default then stays in force.
                  if (!draggedId) return;
                  // The browser allows a drop only on an element whose dragover event had its
                  // default prevented.
                  event.preventDefault();
                  const card = event.currentTarget.getBoundingClientRect();
                  // The pointer's place as a fraction of the card: with the left edge at 100, a
                  // width of 400 and the pointer at 200, x is 0.25. In a mirrored layout it is
                  // turned round to 0.75.
                  const x = (event.clientX - card.left) / card.width;
                  const y = (event.clientY - card.top) / card.height;
                  setTarget({
                    id,
                    position: getDropPosition(isMirrored(event.currentTarget) ? 1 - x : x, y),
                  });
                },
                onDrop() {
                  // A card can be let go over itself, so both ids may be the same here.
                  if (draggedId && target) pins.reorder(draggedId, target.id, target.position);
                  endDrag();
                },
                onStep(step) {
                  // Looks in the whole list, not just the shown part: a step forward from the
                  // sixth card reaches the hidden seventh. The index fits both, as the shown part
                  // starts at the first item. Before the first and after the last there is no
                  // neighbour, and nothing happens.
                  const neighbour = automations[index + step];
                  if (neighbour) pins.reorder(id, neighbour.id, step < 0 ? "before" : "after");
                },
              }}
            />
          );
        })}
      </ul>
      {automations.length > SHOWN_AT_FIRST && (
        <button
          type="button"
          data-testid="pinned-automations-view-more"
          aria-expanded={showsAll}
          onClick={() => setShowsAll(!showsAll)}
          className={moreButtonClassName}
        >
          {t(showsAll ? I18nKey.COMMON$VIEW_LESS : I18nKey.COMMON$VIEW_MORE)}
        </button>
      )}
    </section>
  );
}
