/*
 * Draws the figures above the automation list, one tile for each entry in the manifest's overview.
 * The number comes from getOverviewTileValue, which works on the automations and run states given
 * as props, and the small text below it is filled from the placeholders returned with that number.
 * Nothing is fetched or kept here, so the tiles change only when the parent passes new data.
 */
import { MANIFEST_ICON_BY_SLUG } from "#/components/blocks/automations/manifest-icons.ts";
import type { AutomationListPageSpec } from "#/manifests/automation-interface-manifest.ts";
import type { Automation } from "#/types/automation.ts";
import { fillPlaceholders } from "#/utils/data/fill-placeholders.ts";
import type { RunSummaryStates } from "./automation-filters.ts";
import { getOverviewTileValue } from "./get-overview-tile-value.ts";

type AutomationsOverviewProps = {
  overview: AutomationListPageSpec["overview"];
  /** Null while they are being read. */
  automations: readonly Automation[] | null;
  states: RunSummaryStates;
  /**
   * Turns counts into lower bounds: 12 automations show as "12+", and a count of 0 shows as
   * unknown.
   */
  hasMore: boolean;
};

/** How all automations are doing, in a few figures. */
export function AutomationsOverview({
  overview,
  automations,
  states,
  hasMore,
}: AutomationsOverviewProps) {
  return (
    <section
      aria-label={overview.label}
      data-testid="automations-overview"
      className="@container min-w-0"
    >
      <dl className="grid grid-cols-2 gap-3 @min-[700px]:grid-cols-4">
        {overview.tiles.map(({ metric, label, detail, zeroDetail, icon }) => {
          // An unknown figure is a dash with null placeholderValues, which leaves the detail line
          // empty; its min-h-4 keeps the tile's height.
          const value = getOverviewTileValue(metric, automations, states, hasMore);
          const Icon = MANIFEST_ICON_BY_SLUG[icon];
          // With 0 failing automations and no more to load, zeroDetail wins; a tile that has none
          // falls back to detail.
          const text = (value.isZero && zeroDetail) || detail;
          return (
            <div
              key={metric}
              data-testid={`automations-tile-${metric}`}
              className="border-border-subtle flex min-w-0 flex-col gap-1 rounded-xl border px-4 py-3"
            >
              <dt className="text-muted flex items-center gap-1.5 text-xs">
                <Icon className="size-3.5 shrink-0" aria-hidden />
                <span className="truncate">{label}</span>
              </dt>
              <dd className="text-contrast text-xl font-medium tabular-nums">
                <bdi>{value.display}</bdi>
              </dd>
              <dd className="text-muted min-h-4 text-xs">
                <bdi>
                  {value.placeholderValues && fillPlaceholders(text, value.placeholderValues)}
                </bdi>
              </dd>
            </div>
          );
        })}
      </dl>
    </section>
  );
}
