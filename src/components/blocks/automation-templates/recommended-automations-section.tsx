/*
 * Shows the catalogue of automations as two groups of cards, suggested ones first and the rest
 * below. Hidden automations are dropped, then filters and query narrow what is left, and only then
 * is it split into the groups. The query and the filters belong to the parent: the chips and the
 * empty state just report changes through callbacks. A click on a card goes to `onSelect`.
 */
import { useTranslation } from "react-i18next";
import { AutomationsFilteredEmptyState } from "#/components/blocks/automations/automations-filtered-empty-state.tsx";
import { StatusBadge } from "#/components/shared/status-badge.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AUTOMATION_ENTRIES } from "#/manifests/automation-catalogue-entries.ts";
import { Typography } from "#/ui/typography.tsx";
import { splitBySuggestion } from "#/utils/automations/automation-availability.ts";
import type { AutomationCatalogEntry } from "#/utils/automations/automation-catalogue.ts";
import {
  extensionModuleCardGridClassName,
  extensionModuleCardGridContainerClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { TemplateAvailabilityProps } from "./template-availability-props.ts";
import { TemplateCard } from "./template-card.tsx";
import { TemplateFilterChips } from "./template-filter-chips.tsx";
import {
  automationMatchesFilters,
  automationMatchesQuery,
  collectIntegrationIds,
  type TemplateConnections,
} from "./match-templates.ts";
import {
  EMPTY_TEMPLATE_FILTERS,
  hasActiveTemplateFilter,
  type TemplateFilters,
} from "./template-filters.ts";
import { getAutomationsByPopularity, isProvenAutomation } from "./template-order.ts";

/**
 * Sorted once when the module loads, since the entries don't depend on props; rendering only has
 * to filter, which keeps this order.
 */
const RECOMMENDED_AUTOMATIONS = getAutomationsByPopularity(AUTOMATION_ENTRIES);

/**
 * The count is that of the cards shown in the group, so it shrinks while the user searches.
 */
const GroupHeading = ({ text, count }: { text: string; count: number }) => (
  <Typography.H2 className="flex items-center text-base font-medium">
    {text}
    <StatusBadge count={count} />
  </Typography.H2>
);

type RecommendedAutomationsSectionProps = TemplateAvailabilityProps &
  TemplateConnections & {
    /**
     * May be blank or padded with spaces; it is trimmed wherever it is read.
     */
    query?: string | undefined;
    onClearQuery?: (() => void) | undefined;
    /**
     * When left out, nothing is filtered and no chips appear.
     */
    filters?: TemplateFilters | undefined;
    /**
     * Without it the chips are left out too, though `filters` still narrow the list.
     */
    onFiltersChange?: ((filters: TemplateFilters) => void) | undefined;
    onSelect: (automation: AutomationCatalogEntry) => void;
    /** Fills what its parent leaves free, and scrolls there. */
    scrollableGrid?: boolean | undefined;
  };

/** The ready-made automations, those that fit best first. */
export function RecommendedAutomationsSection({
  hiddenAutomationIds,
  unlikelyAutomations: unlikely,
  suggestedAutomations,
  installedServers,
  getNativeIntegration,
  query = "",
  onClearQuery,
  filters,
  onFiltersChange,
  onSelect,
  scrollableGrid = false,
}: RecommendedAutomationsSectionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Kept apart from `visible` because the filter chips are built from it: they would otherwise
  // disappear as soon as a filter or query ruled their service out.
  const offered = RECOMMENDED_AUTOMATIONS.filter(({ id }) => !hiddenAutomationIds.has(id));
  const visible = offered.filter(
    (automation) =>
      (!filters || automationMatchesFilters(automation, filters)) &&
      automationMatchesQuery(automation, query),
  );
  // A query of spaces alone doesn't count, in line with `automationMatchesQuery`, which lets
  // everything through for it.
  const isNarrowed = query.trim() !== "" || (filters && hasActiveTemplateFilter(filters));
  const canClear = onClearQuery || onFiltersChange;
  // An empty list stays on screen only if the user caused it and can undo it. A query "zzz"
  // without matches shows the empty state when `onClearQuery` is given, and nothing at all when
  // neither callback is. If every automation is hidden and nothing narrows the list, the section
  // disappears as well.
  if (visible.length === 0 && !(canClear && isNarrowed)) return null;

  // Works on what is visible, so either group can be empty; its heading is then left out with it.
  const { suggested, more } = splitBySuggestion(visible, isProvenAutomation, {
    suggested: suggestedAutomations,
    unlikely,
  });
  // Called as a plain function and not used as a component: a component defined in here would be a
  // new type on each render, and React would mount all the cards anew.
  const showCards = (automations: readonly AutomationCatalogEntry[]) => (
    <div className={extensionModuleCardGridContainerClassName}>
      <ul className={extensionModuleCardGridClassName}>
        {automations.map((automation) => (
          <TemplateCard
            key={automation.id}
            automation={automation}
            connections={{ installedServers, getNativeIntegration }}
            onSelect={onSelect}
          />
        ))}
      </ul>
    </div>
  );
  // For `scrollableGrid` the parent has to be a flex column of limited height. `min-h-0` lets both
  // boxes become smaller than their content, without which the inner one would grow instead of
  // scrolling. The chips are inside it and scroll along.
  return (
    <section
      data-testid="recommended-automations-section"
      aria-label={t(I18nKey.RECOMMENDED_AUTOMATIONS$SECTION_LABEL)}
      className={cn("min-w-0", scrollableGrid && "flex min-h-0 flex-1 flex-col")}
    >
      <div
        data-testid={scrollableGrid ? "recommended-automations-scroll-area" : undefined}
        className={cn("flex flex-col gap-4", scrollableGrid && "min-h-0 flex-1 overflow-y-scroll")}
      >
        {filters && onFiltersChange && (
          <TemplateFilterChips
            integrationIds={collectIntegrationIds(offered)}
            filters={filters}
            onChange={onFiltersChange}
          />
        )}
        {visible.length === 0 && (
          <AutomationsFilteredEmptyState
            message={t(I18nKey.RECOMMENDED_AUTOMATIONS$NO_MATCHING_TEMPLATES)}
            onClear={() => {
              // Both are reset together, as either one alone could keep the list empty; a callback
              // that wasn't given is skipped.
              onClearQuery?.();
              onFiltersChange?.(EMPTY_TEMPLATE_FILTERS);
            }}
          />
        )}
        {suggested.length > 0 && (
          <>
            <GroupHeading
              text={t(I18nKey.RECOMMENDED_AUTOMATIONS$SUGGESTED_TITLE)}
              count={suggested.length}
            />
            <p className="text-muted text-sm">
              {t(I18nKey.RECOMMENDED_AUTOMATIONS$SECTION_DESCRIPTION)}
            </p>
            {showCards(suggested)}
          </>
        )}
        {more.length > 0 && (
          <div
            data-testid="recommended-automations-beta-section"
            className={cn("flex flex-col gap-4", suggested.length > 0 && "mt-4")}
          >
            <GroupHeading
              text={t(I18nKey.RECOMMENDED_AUTOMATIONS$MORE_TITLE)}
              count={more.length}
            />
            {showCards(more)}
          </div>
        )}
      </div>
    </section>
  );
}
