/*
 * Picks automations from the catalogue and shows them as a row of cards that scrolls sideways.
 * `getRecommendedAutomations` makes the choice from what is installed and from the availability
 * sets; a click hands the chosen entry to `onSelect`. The component keeps no state of its own, so
 * both launching and dismissing are up to the parent.
 */
import { useTranslation } from "react-i18next";
import {
  getLogoEntries,
  renderAutomationGlyph,
} from "#/components/blocks/automations/automation-card-icon.tsx";
import { McpLogoBadge } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import { HorizontalScrollFade } from "#/components/shared/horizontal-scroll-fade.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgXMark } from "#/icons/x-mark.tsx";
import { AUTOMATION_ENTRIES } from "#/manifests/automation-catalogue-entries.ts";
import type { Automation } from "#/types/automation.ts";
import {
  type AutomationCatalogEntry,
  getCatalogText,
} from "#/utils/automations/automation-catalogue.ts";
import {
  extensionModuleCardInteractiveClassName,
  extensionModuleCardSurfaceClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { hoverRevealActionClassName } from "#/utils/classes/hover-reveal-classes.ts";
import { Typography } from "#/ui/typography.tsx";
import { cn } from "#/utils/cn.ts";
import type { TemplateAvailabilityProps } from "./template-availability-props.ts";
import { getRecommendedAutomations } from "./template-order.ts";

/**
 * Services beyond this number are left out of the card without a hint that there are more.
 */
const MAX_LOGOS = 4;

/**
 * Shows either the automation's own glyph or the logos of its services, never both. The whole is
 * hidden from screen readers, as the name and description in the same button already say what the
 * card is.
 */
function RailIcons({ automation }: { automation: AutomationCatalogEntry }) {
  const glyph = renderAutomationGlyph(automation);
  // With a glyph the list stays empty, which leads to the single badge below that takes the glyph
  // as its fallback. Without one, an automation with six logos shows the first four.
  const services = glyph ? [] : getLogoEntries(automation).slice(0, MAX_LOGOS);
  // One logo stands alone. From two on, a negative margin pulls them over each other and a ring
  // keeps their edges apart.
  const overlaps = services.length > 1;
  return (
    <span
      aria-hidden
      data-testid={`recommended-automation-rail-icon-${automation.id}`}
      data-layout={overlaps ? "overlap" : undefined}
      // As high for all, so that the names stand in one line.
      className="flex h-10 items-start"
    >
      {services.length === 0 ? (
        <McpLogoBadge size="base" fallback={glyph} />
      ) : (
        services.map((entry) => (
          <McpLogoBadge
            key={entry.id}
            entry={entry}
            size="base"
            className={overlaps ? "ring-base-secondary -me-1.5 ring-2" : undefined}
          />
        ))
      )}
    </span>
  );
}

type RecommendedAutomationsRailProps = TemplateAvailabilityProps & {
  /**
   * The launcher passes an empty list when it has no data, so nothing is then left out as
   * installed.
   */
  installedAutomations: readonly Automation[];
  /**
   * Gets the whole catalogue entry, as the launch needs more than its id.
   */
  onSelect: (automation: AutomationCatalogEntry) => void;
  className?: string | undefined;
  /**
   * Has no effect without `onDismiss`; the button needs both.
   */
  dismissible?: boolean | undefined;
  /**
   * The rail doesn't hide itself, so the parent has to stop rendering it.
   */
  onDismiss?: (() => void) | undefined;
};

/** One line of ready-made automations that the user doesn't have yet. */
export function RecommendedAutomationsRail({
  installedAutomations,
  hiddenAutomationIds: hidden,
  unlikelyAutomations: unlikely,
  suggestedAutomations: suggested,
  onSelect,
  className,
  dismissible = false,
  onDismiss,
}: RecommendedAutomationsRailProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The cards appear in the order in which this returns them. It runs on each render, so a newly
  // installed automation is taken into account as soon as the props change.
  const automations = getRecommendedAutomations(AUTOMATION_ENTRIES, installedAutomations, {
    hidden,
    unlikely,
    suggested,
  });
  // Avoids a heading above an empty row. It has to stay below the hook, which must run on every
  // render.
  if (automations.length === 0) return null;
  // Used twice, as the visible heading and as the accessible name of the section.
  const label = t(I18nKey.RECOMMENDED_AUTOMATIONS$SECTION_LABEL);
  // The list is as wide as its content and the cards don't shrink, so they overflow into the
  // scroller instead of being squeezed. Each list item is a flex box, which stretches its button
  // to the height of the row. `dir="auto"` lets a name or description run in its own direction,
  // whatever that of the page.
  return (
    <section
      data-testid="recommended-automations-rail"
      aria-label={label}
      className={cn("group mb-12 flex min-w-0 flex-col gap-3", className)}
    >
      <div className="flex min-h-8 items-center justify-between gap-2">
        <Typography.H2 className="text-base font-medium">{label}</Typography.H2>
        {dismissible && onDismiss && (
          <button
            type="button"
            data-testid="recommended-automations-rail-dismiss"
            aria-label={t(I18nKey.RECOMMENDED_AUTOMATIONS$DISMISS_LABEL)}
            onClick={onDismiss}
            className={cn(
              formControlMutedIconButtonClassName,
              "size-8 shrink-0",
              hoverRevealActionClassName(),
            )}
          >
            <SvgXMark className="size-4" aria-hidden />
          </button>
        )}
      </div>
      <HorizontalScrollFade
        draggable
        takesWheel={false}
        scrollTestId="recommended-automations-rail-scroll"
        fadeTestIdPrefix="recommended-automations-rail-fade"
      >
        <ul className="flex w-max gap-3">
          {automations.map((automation) => (
            <li key={automation.id} className="flex">
              <button
                type="button"
                data-testid={`recommended-automation-rail-card-${automation.id}`}
                onClick={() => onSelect(automation)}
                className={cn(
                  extensionModuleCardSurfaceClassName,
                  extensionModuleCardInteractiveClassName,
                  "focus-visible:border-focus flex w-55 shrink-0 cursor-pointer flex-col gap-1 p-4 text-start text-sm outline-none",
                )}
              >
                <RailIcons automation={automation} />
                <span dir="auto" className="text-contrast max-w-full truncate font-medium">
                  {automation.name}
                </span>
                <span dir="auto" className="text-muted line-clamp-2">
                  {getCatalogText(automation.description)}
                </span>
              </button>
            </li>
          ))}
        </ul>
      </HorizontalScrollFade>
    </section>
  );
}
