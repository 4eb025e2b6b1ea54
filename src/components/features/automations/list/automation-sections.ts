/*
 * Splits automations into titled sections by status or tag, and keeps the user's choice of
 * grouping in local storage. The grouping functions only build sections: they keep the given order
 * inside each one and may return some that are empty.
 */
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import type { Automation } from "#/types/automation.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

export const AUTOMATION_GROUP_BY_OPTIONS = ["status", "tag", "owner"] as const;
export type AutomationGroupBy = (typeof AUTOMATION_GROUP_BY_OPTIONS)[number];

const KEY = "velquin-automations-group-by";

/**
 * Looks the stored value up among the options instead of casting it, so a missing or outdated one
 * falls back to "status".
 */
export const readAutomationsGroupBy = (): AutomationGroupBy =>
  AUTOMATION_GROUP_BY_OPTIONS.find((value) => value === readBrowserStorage("localStorage", KEY)) ??
  "status";

export const writeAutomationsGroupBy = (groupBy: AutomationGroupBy): void => {
  writeBrowserStorage("localStorage", KEY, groupBy);
};

export type AutomationSection = { key: string; title: string; automations: Automation[] };

export function groupByStatus(automations: readonly Automation[], t: TFunction) {
  return [
    {
      key: "active",
      title: t(I18nKey.AUTOMATIONS$ACTIVE),
      automations: automations.filter(({ enabled }) => enabled),
    },
    {
      key: "inactive",
      title: t(I18nKey.AUTOMATIONS$INACTIVE),
      automations: automations.filter(({ enabled }) => !enabled),
    },
  ];
}

/** An automation stands below each of its tags. */
export function groupByTag(automations: readonly Automation[], t: TFunction): AutomationSection[] {
  // The set makes one section of a tag that several automations share. The array is new, so
  // sorting it in place below leaves the automations' own tags alone.
  const tags = [...new Set(automations.flatMap(({ tags: own = [] }) => own))];
  // The prefix keeps a tag that is called "untagged" from sharing a key with the last section.
  return [
    ...tags
      .sort((first, second) => first.localeCompare(second))
      .map((tag) => ({
        key: `tag:${tag}`,
        title: tag,
        automations: automations.filter((automation) => automation.tags?.includes(tag)),
      })),
    {
      key: "untagged",
      title: t(I18nKey.AUTOMATIONS$NO_TAGS),
      automations: automations.filter((automation) => !automation.tags?.length),
    },
  ];
}
