/*
 * Draws one catalogue entry as a list item with its icon, name, category, trigger badges,
 * description and a row of pills. The pills are worked out anew on each render from the automation
 * and the connections, so they follow a change of either without any state here. A click hands the
 * whole entry to onSelect, and what happens next is up to the parent. The looks of the trigger
 * badges come from the filter chips, which keeps card and filter alike.
 */
import { useTranslation } from "react-i18next";
import type { TFunction } from "i18next";
import { AutomationCardIcon } from "#/components/blocks/automations/automation-card-icon.tsx";
import { McpLogoBadge } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import {
  type CardPill,
  SkillCardPillRow,
} from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { CirclePlusBadge } from "#/components/shared/buttons/circle-plus-check-toggle.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  type AutomationCatalogEntry,
  getCatalogText,
  getTemplateTriggerKinds,
  type TriggerKind,
} from "#/utils/automations/automation-catalogue.ts";
import { formatIntegrationName } from "#/utils/automations/describe-trigger.ts";
import {
  extensionModuleCardInteractiveClassName,
  extensionModuleCardPillClassName,
  extensionModuleCardSurfaceClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { TRIGGER_KIND_LOOKS } from "./template-filter-chips.tsx";
import {
  getTemplateIntegrations,
  type IntegrationState,
  type TemplateConnections,
} from "./match-templates.ts";
import { isProvenAutomation } from "./template-order.ts";

/**
 * Shared by the integration pills and the closing count pill; the gap sets logo, name and note
 * apart.
 */
const pillClassName = cn(extensionModuleCardPillClassName, "gap-1.5");

/**
 * The states that get a note beside the name of the integration. The record is partial: "missing"
 * has no entry, because the integrations in that state are counted together in one closing pill. A
 * testId is just a prefix, to which the id of the integration is added.
 */
const STATE_NOTES: Partial<
  Record<IntegrationState, { labelKey: I18nKey; className: string; testId?: string }>
> = {
  connected: { labelKey: I18nKey.RECOMMENDED_AUTOMATIONS$CONNECTED, className: "text-contrast" },
  unknown: {
    labelKey: I18nKey.RECOMMENDED_AUTOMATIONS$UNKNOWN_SETUP,
    className: "text-muted",
    testId: "recommended-automation-integration",
  },
  external: {
    labelKey: I18nKey.RECOMMENDED_AUTOMATIONS$EXTERNAL_SETUP,
    className: "text-muted",
    testId: "automation-integration-external",
  },
};

/** What it works with, and what of that has to be connected first. */
function buildRecommendedAutomationPills(
  automation: AutomationCatalogEntry,
  connections: TemplateConnections,
  t: TFunction,
): CardPill[] {
  // The count and the pills both come from this one list, so they can't disagree about a state.
  const integrations = getTemplateIntegrations(automation, connections);
  // With the states connected, missing and missing, this is 2: three integration pills follow,
  // then a fourth one that carries the count 2.
  const missingCount = integrations.filter(({ state }) => state === "missing").length;
  // The state is part of the pill's id, so an integration that gets connected turns into a pill
  // with another id. The name falls back to one formed from the id where the catalogue has no
  // entry.
  const pills = integrations.map(({ id, entry, state }) => {
    // Undefined for a state without a note, which leaves logo and name alone in the pill. For
    // "connected" there is a note but no testId, so its span gets no test attribute.
    const note = STATE_NOTES[state];
    return {
      id: `integration-${id}-${state}`,
      content: (
        <span className={pillClassName}>
          <McpLogoBadge entry={entry} size="xs" />
          {entry?.name ?? formatIntegrationName(id)}
          {note && (
            <span data-testid={note.testId && `${note.testId}-${id}`} className={note.className}>
              {t(note.labelKey)}
            </span>
          )}
        </span>
      ),
    };
  });
  // With nothing missing, the closing pill is left out instead of showing a count of 0.
  if (missingCount === 0) return pills;
  // i18next picks the plural form by the count option. The finished text also serves as the id of
  // the pill, which works because at most one such pill is added.
  const text = t(I18nKey.RECOMMENDED_AUTOMATIONS$MISSING_CONNECT, { count: missingCount });
  return [...pills, { id: text, content: <span className={pillClassName}>{text}</span> }];
}

/**
 * The icon is hidden from screen readers, so the span takes the role of an image and carries the
 * label; the tooltip shows the same text to those who point at it.
 */
function TriggerKindBadge({ kind, automationId }: { kind: TriggerKind; automationId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { Icon, labelKey } = TRIGGER_KIND_LOOKS[kind];
  const label = t(labelKey);
  // The span is positioned and comes after the card's button in the markup, so it lies above the
  // button's stretched area and the pointer can reach the tooltip.
  return (
    <StyledTooltip placement="top" content={label}>
      <span
        role="img"
        aria-label={label}
        data-testid={`recommended-automation-trigger-${automationId}-${kind}`}
        className="text-muted relative flex size-6 items-center justify-center"
      >
        <Icon className="size-4" aria-hidden />
      </span>
    </StyledTooltip>
  );
}

type TemplateCardProps = {
  automation: AutomationCatalogEntry;
  /**
   * Read for the pills alone; the rest of the card depends on the entry.
   */
  connections: TemplateConnections;
  /**
   * Gets the entry itself and not its id, as the select function of useAutomationLaunch expects.
   */
  onSelect: (automation: AutomationCatalogEntry) => void;
};

/** A ready-made automation to begin with. All of the card is its button. */
export function TemplateCard({ automation, connections, onSelect }: TemplateCardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { id, name, category, description } = automation;
  // The button in the heading covers the card through its absolute ::after, which is sized by the
  // nearest positioned ancestor, here the list item. A "relative" on the button, the heading or a
  // wrapper between them would shrink the area that can be clicked. As the button has no outline
  // of its own, the list item shows the focus by its border.
  return (
    <li
      data-testid={`recommended-automation-card-${id}`}
      className={cn(
        extensionModuleCardSurfaceClassName,
        extensionModuleCardInteractiveClassName,
        "has-[h3_button:focus-visible]:border-focus relative flex min-w-0 gap-3 p-4 text-sm",
      )}
    >
      <AutomationCardIcon
        automation={automation}
        size="md"
        testId={`recommended-automation-icon-${id}`}
      />
      <div className="flex min-w-0 flex-1 flex-col gap-2">
        <div className="flex min-w-0 items-start gap-1">
          <div className="flex min-w-0 flex-1 flex-col">
            <h3 className="text-contrast flex font-medium">
              <button
                type="button"
                title={name}
                onClick={() => onSelect(automation)}
                dir="auto"
                className="cursor-pointer truncate text-start outline-none after:absolute after:inset-0 after:rounded-xl"
              >
                {name}
              </button>
            </h3>
            <p className="text-muted flex min-w-0 items-center gap-2 text-xs">
              <span dir="auto" className="truncate">
                {getCatalogText(category)}
              </span>
              {!isProvenAutomation(automation) && (
                <span
                  data-testid={`recommended-automation-beta-${id}`}
                  className={extensionModuleCardPillClassName}
                >
                  {t(I18nKey.RECOMMENDED_AUTOMATIONS$BETA_LABEL)}
                </span>
              )}
            </p>
          </div>
          {getTemplateTriggerKinds(automation).map((kind) => (
            <TriggerKindBadge key={kind} kind={kind} automationId={id} />
          ))}
          <CirclePlusBadge testId={`recommended-automation-plus-${id}`} />
        </div>
        <p dir="auto" className="text-muted line-clamp-2">
          {getCatalogText(description)}
        </p>
        {/* Above the card's own button, for the one that shows the other pills. */}
        <div className="mt-auto min-w-0 [&_button]:relative">
          <SkillCardPillRow
            testId={`recommended-automation-pills-${id}`}
            pills={buildRecommendedAutomationPills(automation, connections, t)}
          />
        </div>
      </div>
    </li>
  );
}
