/*
 * Shows the automations in their sections, or else the one reason why there are none to see. The
 * cases are tried in a fixed order: nothing exists, reading failed, still reading, and then the
 * list itself, with hints when filters or hidden factory automations leave it bare. All data comes
 * from the dashboard and the drafts that the page has read; the buttons only call back or ask the
 * list for more.
 */
import { useTranslation } from "react-i18next";
import { AutomationCardSkeleton } from "#/components/blocks/automations/automation-card-skeleton.tsx";
import { AutomationsErrorState } from "#/components/blocks/automations/automation-notices.tsx";
import { AutomationsFilteredEmptyState } from "#/components/blocks/automations/automations-filtered-empty-state.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AutomationInsightCaptions } from "#/manifests/automation-interface-manifest.ts";
import type { AutomationViewMode } from "#/utils/automations/automations-view-mode.ts";
import {
  extensionModuleCardGridClassName,
  extensionModuleCardGridContainerClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import type { AutomationHandlers } from "./automation-controls.tsx";
import { AutomationSectionList } from "./automation-section-list.tsx";
import type { AutomationSection } from "./automation-sections.ts";
import { AutomationsEmptyState } from "./automations-empty-state.tsx";
import type { useDashboardAutomations } from "./use-dashboard-automations.ts";
import type { SavedDrafts } from "./use-saved-drafts.ts";

/** Keeps the place of a list that is still being read. */
export function AutomationsSkeleton() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The cards are mere shapes, so the hidden text is what tells a screen reader that something is
  // loading.
  return (
    <div role="status" className={extensionModuleCardGridContainerClassName}>
      <span className="sr-only">{t(I18nKey.HOME$LOADING)}</span>
      <div className={extensionModuleCardGridClassName}>
        {[0, 1, 2].map((card) => (
          <AutomationCardSkeleton key={card} />
        ))}
      </div>
    </div>
  );
}

/**
 * The sections are already filtered and grouped; dashboard is needed beside them for the state of
 * the requests and for what is being hidden.
 */
type AutomationsListingProps = {
  dashboard: ReturnType<typeof useDashboardAutomations>;
  /** They stand above. */
  savedDrafts: SavedDrafts;
  /** There is nothing that could be listed. */
  isEmpty: boolean;
  sections: readonly AutomationSection[];
  view: AutomationViewMode;
  insights: AutomationInsightCaptions | null;
  handlers: AutomationHandlers;
  isInFactory: boolean;
  onClearFilters: () => void;
  onShowFactories: () => void;
  onCreate: () => void;
  /** Puts some that are there into the factory. */
  onAdd: (() => void) | undefined;
};

/** The automations, or why there are none to see. */
export function AutomationsListing({
  dashboard,
  savedDrafts,
  isEmpty,
  sections,
  view,
  insights,
  handlers,
  isInFactory,
  onClearFilters,
  onShowFactories,
  onCreate,
  onAdd,
}: AutomationsListingProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { list, automations, isAllHidden, hasHidden, isSearching } = dashboard;
  // Means that nothing exists, not that the filters found nothing. Inside a factory the way out is
  // adding automations, if the caller allows it; elsewhere it is creating one.
  if (isEmpty) {
    return isInFactory ? (
      <div className="flex flex-col items-center gap-4 py-12 text-center text-sm">
        <p className="text-muted">{t(I18nKey.FACTORIES$AUTOMATIONS_EMPTY)}</p>
        {onAdd && (
          <BrandButton type="button" variant="secondary" aria-haspopup="dialog" onClick={onAdd}>
            {t(I18nKey.FACTORIES$ADD_AUTOMATIONS)}
          </BrandButton>
        )}
      </div>
    ) : (
      <AutomationsEmptyState onCreate={onCreate} />
    );
  }
  const hasNone = automations.length === 0;
  // An error takes over the page only if there is nothing to show. When a later page fails, the
  // automations already read stay.
  if (list.isError && hasNone) {
    // Repeats just the request that failed: the next page if that was the one, the list otherwise.
    const retry = list.isFetchNextPageError ? list.fetchNextPage : list.refetch;
    return <AutomationsErrorState onRetry={() => void retry()} />;
  }
  // Has to follow the error check, since a first request that failed has no data either and would
  // show the skeleton for good. With data but no match, it waits for the search and the drafts
  // before anything says that nothing was found.
  if (!list.data || (hasNone && (isSearching || savedDrafts.isLoading))) {
    return <AutomationsSkeleton />;
  }
  // Drafts count as found, and so does an error in reading them, because it can't be said then
  // that nothing matches.
  const hasFound = !hasNone || savedDrafts.drafts.length > 0 || savedDrafts.error !== null;
  // With no automations, drafts or draft error, the hint to clear the filters appears unless
  // hiding is what empties the list; if some are hidden, the button that shows them is offered as
  // well. While a search goes on, the skeleton below the sections takes the place of the button
  // for more, and that button is disabled during any fetch so that a page isn't asked for twice.
  return (
    <>
      {isAllHidden && (
        <p role="status" className="text-muted text-sm">
          {t(I18nKey.AUTOMATIONS$FACTORY_AUTOMATIONS_HIDDEN)}
        </p>
      )}
      {!hasFound && !isAllHidden && <AutomationsFilteredEmptyState onClear={onClearFilters} />}
      {!hasFound && hasHidden && (
        <BrandButton
          type="button"
          variant="secondary"
          onClick={onShowFactories}
          className="self-center"
        >
          {t(I18nKey.AUTOMATIONS$SHOW_FACTORY_AUTOMATIONS)}
        </BrandButton>
      )}
      {sections.map(({ key, title, automations: own }) => (
        <AutomationSectionList
          key={key}
          title={title}
          automations={own}
          view={view}
          insights={insights}
          handlers={handlers}
        />
      ))}
      {isSearching && <AutomationsSkeleton />}
      {list.hasNextPage && !isSearching && (
        <BrandButton
          type="button"
          variant="secondary"
          testId="automations-load-more"
          isDisabled={list.isFetching}
          onClick={() => void list.fetchNextPage()}
          className="self-center"
        >
          {t(I18nKey.AUTOMATIONS$LOAD_MORE)}
        </BrandButton>
      )}
    </>
  );
}
