/*
 * Puts together the page that lists automations, either on its own or embedded in the page of a
 * factory. A health check comes first: only when its status is "ok" are the automations and drafts
 * asked for and the toolbar and listing shown. Filters, view and the factory switch are held here;
 * the toolbar changes them, useDashboardAutomations applies them, and useAutomationSections groups
 * what comes out for the listing. AutomationsDashboard wraps it all and starts afresh for another
 * backend or organisation.
 */
import { GitBranch, Upload } from "lucide-react";
import { lazy, type ReactNode, Suspense, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { RecommendedAutomations } from "#/components/blocks/automation-templates/later-launcher.ts";
import { AutomationsBackendUnavailable } from "#/components/blocks/automations/automation-notices.tsx";
import { getAutomationsNavigation } from "#/components/blocks/automations/automations-navigation.ts";
import { ManifestSubpageLayout } from "#/components/blocks/automations/manifest-subpage-layout.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAutomationHealth } from "#/hooks/automations/use-automation-health.ts";
import { useStartAutomationSetup } from "#/hooks/automations/use-start-automation-setup.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  getAutomationInterfaceCopy,
  getAutomationListPageSpec,
} from "#/manifests/automation-interface.ts";
import { automationGitSyncPath } from "#/manifests/automation-routes.ts";
import { Typography } from "#/ui/typography.tsx";
import {
  readAutomationsViewMode,
  writeAutomationsViewMode,
} from "#/utils/automations/automations-view-mode.ts";
import { type AutomationListFilters, NO_FILTERS } from "./automation-filters.ts";
import { AutomationsListing, AutomationsSkeleton } from "./automations-listing.tsx";
import { AutomationsOverview } from "./automations-overview.tsx";
import { SavedDraftsList } from "./saved-drafts-list.tsx";
import { useAutomationDialogs } from "./use-automation-dialogs.tsx";
import { useAutomationSections } from "./use-automation-sections.ts";
import { useDashboardAutomations } from "./use-dashboard-automations.ts";
import { useSavedDrafts } from "./use-saved-drafts.ts";

// Its menus weigh more than the first cards.
const AutomationsToolbar = createLaterComponent(
  async () => (await import("./automations-toolbar.tsx")).AutomationsToolbar,
);
/**
 * React's lazy wants a module with a default export, so the named one is wrapped. The modal's code
 * is loaded when it is first opened.
 */
const ImportAutomationModal = lazy(async () => {
  const { ImportAutomationModal: Modal } = await import("./import-automation-modal.tsx");
  return { default: Modal };
});

type AutomationsDashboardProps = {
  /** Shows the automations of one factory. */
  factoryId?: string;
  /** Lets the user put automations into that factory. */
  onAdd?: (() => void) | undefined;
  /** The page around it has a frame already. */
  embedded?: boolean;
};

/**
 * Drawn in both the working and the failing state of the page, without buttons in the latter.
 * Below the title of an embedding page it uses a second-level heading.
 */
function Header({ isBelowTitle, children }: { isBelowTitle: boolean; children?: ReactNode }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { listTitle, listSubtitle } = getAutomationInterfaceCopy(t);
  return (
    <header className="flex flex-wrap items-start justify-between gap-4">
      <div className="flex min-w-0 flex-1 basis-60 flex-col gap-1">
        {isBelowTitle ? (
          <Typography.H2 className="text-base">{listTitle}</Typography.H2>
        ) : (
          <Typography.PageTitle>{listTitle}</Typography.PageTitle>
        )}
        <p className="text-muted text-sm">{listSubtitle}</p>
      </div>
      {children}
    </header>
  );
}

function Dashboard({ factoryId, onAdd, embedded = false }: AutomationsDashboardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const navigation = getAutomationsNavigation(t);
  // Null when the page is neither embedded nor has a navigation. The overview is then left out,
  // the listing gets no insights, and the recommendations are shown at the bottom instead.
  const spec = embedded || navigation ? getAutomationListPageSpec(t) : null;
  const health = useAutomationHealth();
  // Gates the requests as well as the content, so nothing is asked of a backend that hasn't
  // reported itself well.
  const isWell = health.data?.status === "ok";

  const [filters, setFilters] = useState<AutomationListFilters>({ ...NO_FILTERS, sort: null });
  // Merges into the latest state, so two changes in one go don't undo each other. Clearing passes
  // NO_FILTERS, which has no sort, and the chosen order therefore stays.
  const changeFilters = (changes: Partial<AutomationListFilters>) =>
    setFilters((current) => ({ ...current, ...changes }));
  const [showsFactories, setShowsFactories] = useState(false);
  // The function itself is passed, not its result, so the stored mode is read on the first render
  // only.
  const [view, setView] = useState(readAutomationsViewMode);
  const [isImporting, setIsImporting] = useState(false);

  const dashboard = useDashboardAutomations({
    factoryId,
    spec,
    filters,
    showsFactories,
    enabled: isWell,
  });
  // A request that fails may be the first sign that the backend has gone.
  const isListFailing = dashboard.list.failureCount > 0;
  const { refetch: checkHealth } = health;
  // Depends on whether the list is failing, not on how often it has: failure counts of 1, 2 and 3
  // in a row cause one health check. Once the count has been back at 0, the next failure causes
  // another.
  useEffect(() => {
    if (isListFailing) void checkHealth();
  }, [isListFailing, checkHealth]);

  // Drafts are asked for only on the page of all automations, not on that of one factory. They
  // follow the same search text as the list.
  const savedDrafts = useSavedDrafts(filters.search, { enabled: isWell && !factoryId });

  const { automations, tags, currentUserId, canManage, hasFactories } = dashboard;
  // Drafts count as content: with one draft and no automations the page isn't empty, and the
  // listing doesn't show how to get started.
  const isEmpty = dashboard.isEmpty && savedDrafts.isEmpty;
  // Gets the automations that useDashboardAutomations returns, so a section holds just what passed
  // there. The rest of the result goes to the toolbar as it is.
  const { sections, ...grouping } = useAutomationSections(automations, {
    hasTags: tags.length > 0,
    currentUserId,
  });
  // Serves both the button in the header and the one in the empty state.
  const startSetup = useStartAutomationSetup(factoryId);
  const { handlers, dialogs } = useAutomationDialogs({
    canChangeFactory: hasFactories && canManage,
  });

  // There are three cases: a status of "ok" shows the page, any other answer shows the notice with
  // a retry, and no answer yet shows the skeleton. The import button is offered without a factory
  // to everyone, but inside one only to those who can manage; the Git button needs that right and
  // no factory.
  const content = isWell ? (
    <>
      <Header isBelowTitle={embedded}>
        {(!factoryId || canManage) && (
          <div className="flex flex-wrap gap-2">
            {!factoryId && canManage && (
              <BrandButton
                type="button"
                variant="secondary"
                onClick={() => navigate(automationGitSyncPath())}
                startContent={<GitBranch className="size-4" aria-hidden />}
              >
                {t(I18nKey.AUTOMATIONS$GIT_SYNC$NAV_BUTTON)}
              </BrandButton>
            )}
            <BrandButton
              type="button"
              variant="secondary"
              testId="automations-import-button"
              aria-haspopup="dialog"
              onClick={() => setIsImporting(true)}
              startContent={<Upload className="size-4" aria-hidden />}
            >
              {t(I18nKey.AUTOMATIONS$IMPORT)}
            </BrandButton>
            <BrandButton
              type="button"
              variant="primary"
              testId="create-automation-button"
              onClick={startSetup}
            >
              {t(I18nKey.AUTOMATIONS$CREATE_AUTOMATION_BUTTON)}
            </BrandButton>
          </div>
        )}
      </Header>
      {spec && (
        <AutomationsOverview
          overview={spec.overview}
          automations={dashboard.counted}
          states={dashboard.states}
          hasMore={dashboard.hasUncounted}
        />
      )}
      <AutomationsToolbar
        spec={spec}
        filters={filters}
        onFilter={changeFilters}
        tags={tags}
        hasCreators={currentUserId !== null}
        factoryToggle={
          dashboard.canHideFactories ? { isOn: showsFactories, onToggle: setShowsFactories } : null
        }
        {...grouping}
        view={view}
        onView={(mode) => {
          // The state changes the page at once; the written value is what the next mount starts
          // from.
          setView(mode);
          writeAutomationsViewMode(mode);
        }}
        isPageEmpty={isEmpty}
        fallback={<div className="h-9" />}
      />
      <SavedDraftsList savedDrafts={savedDrafts} />
      <AutomationsListing
        dashboard={dashboard}
        savedDrafts={savedDrafts}
        isEmpty={isEmpty}
        sections={sections}
        view={view}
        insights={spec?.insights ?? null}
        handlers={handlers}
        isInFactory={factoryId !== undefined}
        onClearFilters={() => changeFilters(NO_FILTERS)}
        onShowFactories={() => setShowsFactories(true)}
        onCreate={startSetup}
        onAdd={onAdd}
      />
      {!spec && <RecommendedAutomations query={filters.search} />}
    </>
  ) : (
    <>
      <Header isBelowTitle={embedded} />
      {health.data ? (
        <AutomationsBackendUnavailable onRetry={() => void health.refetch()} />
      ) : (
        <AutomationsSkeleton />
      )}
    </>
  );

  // The dialogs and the import modal stand outside the content, so they stay mounted when the
  // health check replaces the page with a notice. The modal exists only while it is open and so
  // starts fresh each time; its own Suspense keeps the page visible while its code loads.
  return (
    <>
      {embedded ? (
        <div className="flex flex-col gap-6">{content}</div>
      ) : (
        <ManifestSubpageLayout heading="" items={[]} {...navigation}>
          {content}
        </ManifestSubpageLayout>
      )}
      {dialogs}
      {isImporting && (
        <Suspense>
          <ImportAutomationModal factoryId={factoryId} onClose={() => setIsImporting(false)} />
        </Suspense>
      )}
    </>
  );
}

/** All automations, or those of one factory: what they did, what it took, and what failed. */
export function AutomationsDashboard(props: AutomationsDashboardProps) {
  // Both ids go into the key, so a change of either remounts the dashboard. Filters, open dialogs
  // and the factory switch are dropped; the view mode is read from storage again.
  const { backend, orgId } = useActiveBackend();
  // What is typed, chosen or being asked belongs to the automations of one backend.
  return <Dashboard key={`${backend.id} ${orgId}`} {...props} />;
}
