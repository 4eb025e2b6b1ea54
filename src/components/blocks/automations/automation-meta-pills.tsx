/*
 * Builds the pills that sum up an automation, in a fixed order: factory, repositories, trigger,
 * model, tags. The result is plain data, an id and a content for each pill, which the caller lays
 * out. Most pills come from textPill, while the factory and the tags bring their own components.
 * What the automation lacks adds no entry.
 */
import { Plug, Sparkles, Zap } from "lucide-react";
import type { ReactNode } from "react";
import { McpLogoBadge } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import type { CardPill } from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { SvgClock } from "#/icons/clock.tsx";
import { SvgFolder } from "#/icons/folder.tsx";
import { findIntegration } from "#/manifests/find-integration.ts";
import type { Automation } from "#/types/automation.ts";
import { getIntegrationLogoId } from "#/utils/automations/automation-catalogue.ts";
import {
  formatIntegrationName,
  getEventTriggerKeys,
  getEventTriggerSource,
} from "#/utils/automations/describe-trigger.ts";
import { getRepositoryDisplayName } from "#/utils/automations/repository-sources.ts";
import { AutomationFactoryPill } from "./automation-factory-pill.tsx";
import { automationPillClassName, AutomationTag } from "./automation-tag.tsx";

const iconClassName = "size-3 shrink-0";

/**
 * The title shows on hover when the text is truncated. Repositories pass their URL instead, since
 * their text is only a display name. The bdi keeps a name in another script from reordering what
 * is around it.
 */
function textPill(id: string, icon: ReactNode, text: string, title = text): CardPill {
  return {
    id,
    content: (
      <span title={title} className={automationPillClassName}>
        {icon}
        <bdi className="truncate">{text}</bdi>
      </span>
    ),
  };
}

function EventSourceLogo({ source }: { source: string }) {
  const entry = findIntegration(getIntegrationLogoId(source.toLowerCase()));
  return entry ? (
    <McpLogoBadge entry={entry} size="xs" testId="automation-source-logo" />
  ) : (
    <Plug data-testid="automation-source-logo" className={iconClassName} aria-hidden />
  );
}

function buildTriggerPills(automation: Automation, scheduleText: string): CardPill[] {
  // Every trigger that isn't an event gets this one pill, with the text that the caller has
  // prepared.
  if (automation.trigger.type !== "event") {
    return [textPill("schedule", <SvgClock className={iconClassName} aria-hidden />, scheduleText)];
  }
  const keys = getEventTriggerKeys(automation);
  const source = getEventTriggerSource(automation);
  // Keys and source are independent, so an event trigger gives two pills, one or none.
  return [
    ...(keys
      ? [textPill("event-trigger", <Zap className={iconClassName} aria-hidden />, keys)]
      : []),
    ...(source
      ? [
          textPill(
            "event-source",
            <EventSourceLogo source={source} />,
            formatIntegrationName(source),
          ),
        ]
      : []),
  ];
}

/** What an automation works with, and when, in a few small labels. */
export function buildAutomationMetaPills(
  automation: Automation,
  scheduleText: string,
  { showFactory = false } = {},
): CardPill[] {
  const { factory_id, repository, model, tags = [] } = automation;
  // The list wins over the single field, and an empty list counts as missing: [] with repository
  // "a/b" gives [{ url: "a/b" }].
  const repositories = automation.repositories?.length
    ? automation.repositories
    : repository
      ? [{ url: repository }]
      : [];
  // Ids must differ within the list: three repositories become "repository", "repository-1" and
  // "repository-2". A tag's id holds its text, so the tags have to be distinct. The factory entry
  // is there whenever it is asked for and a factory_id is set, even while its pill still renders
  // nothing.
  return [
    ...(showFactory && factory_id
      ? [{ id: "factory", content: <AutomationFactoryPill factoryId={factory_id} /> }]
      : []),
    ...repositories.map((source, index) =>
      textPill(
        index === 0 ? "repository" : `repository-${index}`,
        <SvgFolder className={iconClassName} aria-hidden />,
        getRepositoryDisplayName(source),
        source.url,
      ),
    ),
    ...buildTriggerPills(automation, scheduleText),
    ...(model
      ? [textPill("model", <Sparkles className={iconClassName} aria-hidden />, model)]
      : []),
    ...tags.map((tag) => ({ id: `tag-${tag}`, content: <AutomationTag tag={tag} /> })),
  ];
}
