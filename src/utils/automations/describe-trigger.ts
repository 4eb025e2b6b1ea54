/*
 * Words a trigger for display, with the source before the events or, in lists, after them. For an
 * event trigger the source's display name and the joined event keys are put together, and a
 * missing part drops out with its separator. For other triggers the long form goes through
 * describeSchedule and is translated, while the list form takes the stored texts as they are. Both
 * fall back to the bare trigger type.
 */
import type { TFunction } from "i18next";
import type { Automation, AutomationTrigger } from "#/types/automation.ts";
import { describeSchedule } from "./describe-schedule.ts";
import { joinEventKeys } from "./join-event-keys.ts";

const INTEGRATION_DISPLAY_NAMES: ReadonlyMap<string, string> = new Map([
  ["github", "GitHub"],
  ["gitlab", "GitLab"],
  ["slack", "Slack"],
  ["linear", "Linear"],
  ["jira", "Jira"],
  ["jira_dc", "Jira Data Center"],
  ["bitbucket_data_center", "Bitbucket Data Center"],
  ["azure_devops", "Azure DevOps"],
]);

export function formatIntegrationName(id: string): string {
  const name = id.trim().toLowerCase();
  // An unknown id gets a capital at each word start. An underscore counts as a letter there, so
  // "my-own_ci" becomes "My-Own_ci".
  return (
    INTEGRATION_DISPLAY_NAMES.get(name) ??
    (name ? name.replace(/\b\w/g, (letter) => letter.toUpperCase()) : id)
  );
}

export function formatEventKeys(on: string | string[] | null | undefined): string {
  return joinEventKeys(on) || "—";
}

export const getEventTriggerSource = ({ trigger }: Pick<Automation, "trigger">): string | null =>
  (trigger.type === "event" && trigger.source?.trim()) || null;

/**
 * Null when no events are set; an empty list gives the dash instead.
 */
export const getEventTriggerKeys = ({ trigger }: Pick<Automation, "trigger">): string | null =>
  trigger.type === "event" && trigger.on != null ? formatEventKeys(trigger.on) : null;

/** In one line, for lists. */
export function describeTrigger(automation: Pick<Automation, "trigger">): string {
  const { trigger } = automation;
  if (trigger.type !== "event") return trigger.schedule_human || trigger.schedule || trigger.type;
  const source = getEventTriggerSource(automation);
  return [getEventTriggerKeys(automation), source && `(${formatIntegrationName(source)})`]
    .filter(Boolean)
    .join(" ");
}

export function describeTriggerWithSource(
  trigger: AutomationTrigger,
  t: TFunction,
  language: string,
): string {
  if (trigger.type !== "event") return describeSchedule(trigger, t, language) ?? trigger.type;
  const source = getEventTriggerSource({ trigger });
  return [source && formatIntegrationName(source), getEventTriggerKeys({ trigger })]
    .filter(Boolean)
    .join(" · ");
}
