/*
 * Lays out the controls above the automation list: search, filters, grouping, the factory switch
 * and the choice of view. It keeps no state: each control shows a value from the props and reports
 * changes through a callback, so the parent has to pass the new value back. The spec decides where
 * the factory switch goes: into the filters menu when there is a spec, straight into the toolbar
 * when there is none.
 */
import { useTranslation } from "react-i18next";
import { SearchInput } from "#/components/shared/inputs/search-input.tsx";
import { EnumFilterDropdown } from "#/components/shared/menu/enum-filter-dropdown.tsx";
import { useCloudIntegrationsConfig } from "#/hooks/cloud/use-cloud-integrations-config.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AutomationListPageSpec } from "#/manifests/automation-interface-manifest.ts";
import type { AutomationViewMode } from "#/utils/automations/automations-view-mode.ts";
import { formControlFieldShellClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { AutomationListFilters } from "./automation-filters.ts";
import type { AutomationGroupBy } from "./automation-sections.ts";
import { AutomationsFiltersMenu } from "./automations-filters-menu.tsx";
import { AutomationsViewToggle } from "./automations-view-toggle.tsx";
import { type FactoryToggle, FactoryToggleSwitch } from "./factory-toggle-switch.tsx";

/**
 * The Record type demands a label for each way of grouping, so adding one to AutomationGroupBy
 * fails the type check until it is named here.
 */
const GROUP_BY_LABELS: Record<AutomationGroupBy, I18nKey> = {
  status: I18nKey.AUTOMATIONS$GROUP_BY_STATUS,
  tag: I18nKey.AUTOMATIONS$GROUP_BY_TAG,
  owner: I18nKey.AUTOMATIONS$GROUP_BY_OWNER,
};

type AutomationsToolbarProps = {
  spec: AutomationListPageSpec | null;
  filters: AutomationListFilters;
  /**
   * Gets only the fields that changed, such as { search } from the search box, so the receiver has
   * to merge them into the present filters.
   */
  onFilter: (changes: Partial<AutomationListFilters>) => void;
  tags: readonly string[];
  hasCreators: boolean;
  factoryToggle: FactoryToggle | null;
  groupBy: AutomationGroupBy;
  /**
   * The dropdown appears from two options up; with "status" alone there is nothing to choose.
   */
  groupByOptions: readonly AutomationGroupBy[];
  setGroupBy: (groupBy: AutomationGroupBy) => void;
  view: AutomationViewMode;
  onView: (view: AutomationViewMode) => void;
  /**
   * Disables the view toggle only; search and filters stay usable.
   */
  isPageEmpty: boolean;
};

/** Narrows the list, and says how it is shown. */
export function AutomationsToolbar({
  spec,
  filters,
  onFilter,
  tags,
  hasCreators,
  factoryToggle,
  groupBy,
  groupByOptions,
  setGroupBy,
  view,
  onView,
  isPageEmpty,
}: AutomationsToolbarProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Needed just for the menu's hasServiceAccounts, so it is enabled only where creators can be
  // filtered. Until the config is there, service accounts count as not enabled.
  const { data: cloud } = useCloudIntegrationsConfig({ enabled: hasCreators });
  return (
    <div data-testid="automations-toolbar" className="flex flex-wrap items-center gap-2">
      <SearchInput
        testId="automations-search"
        value={filters.search}
        onChange={(search) => onFilter({ search })}
        clearLabelKey={I18nKey.MCP$SEARCH_CLEAR}
        className="basis-48"
      />
      {spec && (
        <AutomationsFiltersMenu
          spec={spec}
          filters={filters}
          onChange={onFilter}
          tags={tags}
          hasCreators={hasCreators}
          hasServiceAccounts={cloud?.isServiceAccountsEnabled ?? false}
          factoryToggle={factoryToggle}
        />
      )}
      {groupByOptions.length > 1 && (
        <EnumFilterDropdown
          testId="automations-group-by"
          ariaLabel={t(I18nKey.AUTOMATIONS$GROUP_BY)}
          value={groupBy}
          options={groupByOptions}
          labelKeyByValue={GROUP_BY_LABELS}
          onChange={setGroupBy}
          emphasizeNonDefault={false}
          triggerClassName="h-9"
        />
      )}
      {!spec && factoryToggle && (
        <div className={cn(formControlFieldShellClassName, "px-3 text-sm")}>
          <FactoryToggleSwitch {...factoryToggle} />
        </div>
      )}
      <AutomationsViewToggle value={view} onChange={onView} isDisabled={isPageEmpty} />
    </div>
  );
}
