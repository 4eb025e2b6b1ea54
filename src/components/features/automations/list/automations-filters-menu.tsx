/*
 * Offers the filters and the sort order of the page spec in a popover, and counts on its button
 * how many differ from their initial value. getChoices turns spec and current filters into uniform
 * choices, FilterChoice draws each as a dropdown, and toChange turns a picked value back into a
 * change of the filters. Nothing is stored here: each pick goes to onChange, and the new value
 * comes back through the props.
 */
import { Popover } from "@base-ui/react/popover";
import { ListFilter } from "lucide-react";
import { useTranslation } from "react-i18next";
import { EnumFilterDropdown } from "#/components/shared/menu/enum-filter-dropdown.tsx";
import { PopoverSurface } from "#/components/shared/popover-surface.tsx";
import { StatusBadge } from "#/components/shared/status-badge.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AutomationListPageSpec } from "#/manifests/automation-interface-manifest.ts";
import { dropdownTriggerClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { AutomationListFilters } from "./automation-filters.ts";
import { type FactoryToggle, FactoryToggleSwitch } from "./factory-toggle-switch.tsx";

type AutomationsFiltersMenuProps = {
  spec: AutomationListPageSpec;
  filters: AutomationListFilters;
  onChange: (changes: Partial<AutomationListFilters>) => void;
  tags: readonly string[];
  /** Whether one user's automations can be told from another's. */
  hasCreators: boolean;
  hasServiceAccounts: boolean;
  /** Null where there are no factories, or the page shows one. */
  factoryToggle: FactoryToggle | null;
};

/**
 * One dropdown in plain strings. A tag or sort of null has no place here, so it's shown as the
 * initial value and turned back by toChange.
 */
type Choice = {
  id: keyof AutomationListFilters;
  label: string;
  value: string;
  /** What it is when nothing has been chosen. */
  initial: string;
  options: readonly { value: string; label: string }[];
};

/**
 * Leaves out a filter that would have nothing to tell apart: tags when there are none, creators
 * when the user isn't known. The sort order is there in any case and comes last.
 */
function getChoices({
  spec,
  filters,
  tags,
  hasCreators,
  hasServiceAccounts,
}: AutomationsFiltersMenuProps): Choice[] {
  const choices = spec.filters.flatMap((filter): Choice[] => {
    const { id, label } = filter;
    if (id === "tag") {
      // The chosen tag stays on offer even if no listed automation bears it any more; otherwise
      // the dropdown would hold a value that isn't among its options and the user couldn't see
      // what is set.
      const chosen = filters.tag === null ? [] : [filters.tag];
      const offered = [...new Set([...tags, ...chosen])];
      if (offered.length === 0) return [];
      const all = { value: "", label: filter.allLabel };
      const options = [all, ...offered.map((tag) => ({ value: tag, label: tag }))];
      return [{ id, label, value: filters.tag ?? "", initial: "", options }];
    }
    if (id === "created_by" && !hasCreators) return [];
    // Drops just the "service" option of the creator filter, and only where there are no service
    // accounts; the other filters keep all their options.
    const options = filter.options.filter(
      ({ value }) => hasServiceAccounts || id !== "created_by" || value !== "service",
    );
    // The first option left counts as the unset one, with "all" standing in if there are none.
    return [{ id, label, value: filters[id], initial: options[0]?.value ?? "all", options }];
  });
  const { label, options, default: initial } = spec.sort;
  // Null means the publisher's default, so picking that default by hand doesn't count as a change
  // either.
  return [...choices, { id: "sort", label, value: filters.sort ?? initial, initial, options }];
}

function toChange({ id, initial }: Choice, value: string): Partial<AutomationListFilters> {
  // Tag and sort are stored as null when unset; status, trigger and creator have a value of their
  // own for that. With a default order of "name", picking "name" gives a sort of null and picking
  // "runs" gives "runs".
  const isUnset = (id === "tag" || id === "sort") && value === initial;
  return { [id]: isUnset ? null : value };
}

function FilterChoice({
  choice: { id, label, value, options },
  onChange,
}: {
  choice: Choice;
  onChange: (value: string) => void;
}) {
  // The visible label is hidden from screen readers because the dropdown bears the same text as
  // its own label, which would otherwise be read twice.
  return (
    <div className="flex flex-col gap-1">
      <span aria-hidden className="text-text-secondary text-xs">
        {label}
      </span>
      <EnumFilterDropdown
        testId={`automations-filter-${id}`}
        ariaLabel={label}
        value={value}
        options={options.map((option) => option.value)}
        labelByValue={Object.fromEntries(options.map((option) => [option.value, option.label]))}
        onChange={onChange}
        fullWidth
      />
    </div>
  );
}

/** The filters and orders that the publisher offers, behind a button that tells how many are set. */
export function AutomationsFiltersMenu(props: AutomationsFiltersMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { onChange, factoryToggle } = props;
  const choices = getChoices(props);
  const changed = choices.filter(({ value, initial }) => value !== initial);
  // The factory switch is no choice in the list, so it's added by hand: a chosen tag and a switch
  // that is on give 2.
  const activeCount = changed.length + (factoryToggle?.isOn ? 1 : 0);

  function resetAll() {
    // Merges the resets into a single change, so the filters are updated once. The search text
    // isn't among them and stays as typed.
    onChange(Object.assign({}, ...changed.map((choice) => toChange(choice, choice.initial))));
    factoryToggle?.onToggle(false);
  }

  return (
    <Popover.Root>
      <Popover.Trigger
        data-testid="automations-filters-button"
        className={cn(
          dropdownTriggerClassName,
          "h-9 shrink-0",
          activeCount > 0 && "border-contrast/60 bg-contrast/10",
        )}
      >
        <ListFilter className="size-4" aria-hidden />
        {t(I18nKey.AUTOMATIONS$FILTERS)}
        {activeCount > 0 && <StatusBadge count={activeCount} />}
      </Popover.Trigger>
      <PopoverSurface
        side="bottom"
        align="end"
        gap={4}
        aria-label={t(I18nKey.AUTOMATIONS$FILTERS)}
        data-testid="automations-filters"
        // The lists that open in it may be longer than it.
        className="flex w-64 flex-col gap-3 overflow-visible rounded-lg p-3 text-sm"
      >
        {choices.map((choice) => (
          <FilterChoice
            key={choice.id}
            choice={choice}
            onChange={(value) => onChange(toChange(choice, value))}
          />
        ))}
        {factoryToggle && <FactoryToggleSwitch {...factoryToggle} />}
        {activeCount > 0 && (
          <button
            type="button"
            data-testid="automations-reset-filters"
            onClick={resetAll}
            className="text-contrast cursor-pointer self-start underline underline-offset-2"
          >
            {t(I18nKey.AUTOMATIONS$RESET_ALL)}
          </button>
        )}
      </PopoverSurface>
    </Popover.Root>
  );
}
