/*
 * Draws a scrollable row of toggle chips: one that clears the filters, then one per integration,
 * then one per kind of trigger. The row holds no state. It marks chips by the filters it is given
 * and answers a click with a complete new filters object through onChange, which the parent has to
 * pass back in for the chips to change.
 */
import { Clock, LayoutGrid, type LucideIcon, Zap } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { McpLogoBadge } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import { HorizontalScrollFade } from "#/components/shared/horizontal-scroll-fade.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { findIntegration } from "#/manifests/find-integration.ts";
import { BUILT_IN_INTEGRATION_NAMES } from "#/utils/automations/automation-availability.ts";
import {
  getIntegrationLogoId,
  TRIGGER_KINDS,
  type TriggerKind,
} from "#/utils/automations/automation-catalogue.ts";
import { formatIntegrationName } from "#/utils/automations/describe-trigger.ts";
import { pillToggleClassName } from "#/utils/classes/pill-toggle-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  EMPTY_TEMPLATE_FILTERS,
  hasActiveTemplateFilter,
  type TemplateFilters,
} from "./template-filters.ts";

/**
 * Used here and by the trigger badges of the template card. The Record type asks for an entry per
 * TriggerKind, so a new kind fails the type check until it has an icon and a label.
 */
export const TRIGGER_KIND_LOOKS: Record<TriggerKind, { Icon: LucideIcon; labelKey: I18nKey }> = {
  cron: { Icon: Clock, labelKey: I18nKey.RECOMMENDED_AUTOMATIONS$TRIGGER_CRON },
  event: { Icon: Zap, labelKey: I18nKey.RECOMMENDED_AUTOMATIONS$TRIGGER_EVENT },
};

type FilterChipProps = {
  /**
   * Sets both the look and aria-pressed, so that what is seen and what is announced stay the same.
   */
  active: boolean;
  testId: string;
  onClick: () => void;
  children: ReactNode;
};

/**
 * Doesn't toggle by itself: the caller computes the next filters in onClick. The chip may not
 * shrink, which makes the row scroll instead of squeezing the labels.
 */
const FilterChip = ({ active, testId, onClick, children }: FilterChipProps) => (
  <button
    type="button"
    aria-pressed={active}
    data-testid={testId}
    onClick={onClick}
    className={cn(pillToggleClassName(active), "shrink-0 cursor-pointer")}
  >
    {children}
  </button>
);

type TemplateFilterChipsProps = {
  /**
   * Chips appear in this order. The ids serve as React keys, so they have to be unique.
   */
  integrationIds: readonly string[];
  filters: TemplateFilters;
  /**
   * Gets the whole object, with the untouched side copied over.
   */
  onChange: (filters: TemplateFilters) => void;
};

/** One service and one kind of start can be chosen at a time. */
export function TemplateFilterChips({
  integrationIds,
  filters,
  onChange,
}: TemplateFilterChipsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The first chip is pressed exactly when both filters are null, and a click on it sets both to
  // null.
  return (
    <HorizontalScrollFade draggable fadeTestIdPrefix="template-filters-fade">
      <div
        role="group"
        data-testid="template-filters"
        aria-label={t(I18nKey.RECOMMENDED_AUTOMATIONS$FILTERS_LABEL)}
        // Room for the mark of the focus, which the scroller would cut.
        className="flex w-max gap-2 p-1"
      >
        <FilterChip
          active={!hasActiveTemplateFilter(filters)}
          testId="template-filter-all"
          onClick={() => onChange(EMPTY_TEMPLATE_FILTERS)}
        >
          <LayoutGrid className="size-4" aria-hidden />
          {t(I18nKey.RECOMMENDED_AUTOMATIONS$FILTER_ALL)}
        </FilterChip>
        {integrationIds.map((id) => {
          // Not each id has a catalogue entry. The logo then comes from the id that
          // getIntegrationLogoId gives, and the name from the built-in names or, failing that,
          // from the id itself.
          const entry = findIntegration(id);
          // A click on the active chip clears its own side. With slack and cron chosen, clicking
          // slack leaves cron alone, while clicking jira gives jira and cron.
          const active = filters.integrationId === id;
          return (
            <FilterChip
              key={id}
              active={active}
              testId={`template-filter-integration-${id}`}
              onClick={() => onChange({ ...filters, integrationId: active ? null : id })}
            >
              <McpLogoBadge size="xs" entry={entry ?? findIntegration(getIntegrationLogoId(id))} />
              {entry?.name ?? BUILT_IN_INTEGRATION_NAMES.get(id) ?? formatIntegrationName(id)}
            </FilterChip>
          );
        })}
        {TRIGGER_KINDS.map((trigger) => {
          const { Icon, labelKey } = TRIGGER_KIND_LOOKS[trigger];
          // The same toggle for the other side: the chosen integration stays as it is.
          const active = filters.trigger === trigger;
          return (
            <FilterChip
              key={trigger}
              active={active}
              testId={`template-filter-trigger-${trigger}`}
              onClick={() => onChange({ ...filters, trigger: active ? null : trigger })}
            >
              <Icon className="size-4" aria-hidden />
              {t(labelKey)}
            </FilterChip>
          );
        })}
      </div>
    </HorizontalScrollFade>
  );
}
