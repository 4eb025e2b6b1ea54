/*
 * Draws one titled group of automations, as cards or as rows. The view picks an entry of LOOKS,
 * which settles the component for each item as well as the height estimate and classes that go to
 * LongList.
 */
import { LongList } from "#/components/shared/long-list.tsx";
import { StatusBadge } from "#/components/shared/status-badge.tsx";
import type { AutomationInsightCaptions } from "#/manifests/automation-interface-manifest.ts";
import type { Automation } from "#/types/automation.ts";
import type { AutomationViewMode } from "#/utils/automations/automations-view-mode.ts";
import {
  extensionModuleCardGridClassName,
  extensionModuleCardGridContainerClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { AutomationCard } from "./automation-card.tsx";
import type { AutomationHandlers } from "./automation-controls.tsx";
import { AutomationListRow } from "./automation-list-row.tsx";

type AutomationSectionListProps = {
  title: string;
  automations: readonly Automation[];
  view: AutomationViewMode;
  insights: AutomationInsightCaptions | null;
  handlers: AutomationHandlers;
};

/**
 * Has an entry for each view mode. Both items take the same props, so the code below can draw
 * either without asking which it is.
 */
const LOOKS = {
  grid: {
    Item: AutomationCard,
    estimatedItemHeight: 110,
    className: extensionModuleCardGridClassName,
  },
  list: { Item: AutomationListRow, estimatedItemHeight: 60, className: "flex flex-col gap-0.5" },
};

/**
 * Stands outside the component so that LongList gets the same function at each render.
 */
const getId = ({ id }: Automation) => id;

/** Automations that belong together, below their heading. */
export function AutomationSectionList({
  title,
  automations,
  view,
  insights,
  handlers,
}: AutomationSectionListProps) {
  // Groupings may hand over sections with nothing in them; no heading is left behind for those.
  if (automations.length === 0) return null;
  const { Item, ...look } = LOOKS[view];
  // The list is keyed by the view, so a switch between grid and list mounts a new one instead of
  // carrying over state that belonged to items of another height.
  return (
    <section
      data-testid="automation-section"
      aria-label={title}
      className={extensionModuleCardGridContainerClassName}
    >
      <h2 className="text-contrast mb-3 flex min-w-0 items-center text-sm font-medium">
        <bdi className="truncate">{title}</bdi>
        <StatusBadge count={automations.length} />
      </h2>
      <LongList
        key={view}
        items={automations}
        getKey={getId}
        renderItem={(automation) => (
          <Item automation={automation} insights={insights} handlers={handlers} />
        )}
        blockSize={6}
        firstBlocks={1}
        {...look}
      />
    </section>
  );
}
