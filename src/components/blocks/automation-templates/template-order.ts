/*
 * Decides which catalogue entries are recommended and in what order. Entries are sorted by
 * popularity, then those hidden or already installed drop out, and the rest is split into
 * suggested ones and others. An installed automation is recognised by its name alone, through
 * normalised keys.
 */
import { getFeaturedAutomationIds } from "#/manifests/automation-interface.ts";
import { SETUP_REGISTRY } from "#/manifests/setup-registry.ts";
import type { Automation } from "#/types/automation.ts";
import {
  type AutomationAvailability,
  splitBySuggestion,
} from "#/utils/automations/automation-availability.ts";
import type { AutomationCatalogEntry } from "#/utils/automations/automation-catalogue.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";

/**
 * An entry without a numeric rank counts as 0 and so comes after those with a positive one.
 */
const getRank = ({ popularityRank }: AutomationCatalogEntry): number =>
  typeof popularityRank === "number" ? popularityRank : 0;

/** The best known first. */
export const getAutomationsByPopularity = (entries: readonly AutomationCatalogEntry[]) =>
  entries.toSorted((one, other) => getRank(other) - getRank(one));

/**
 * "  pr review and triage!" and "PR Review & Triage" both become "pr-review-and-triage". The "&"
 * has to be replaced before the other signs turn into dashes. Each run of signs gives a single
 * dash, so removing one at either end is enough.
 */
const normalizeAutomationKey = (text: string): string =>
  text
    .trim()
    .toLowerCase()
    .replaceAll("&", "and")
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");

/** Users keep the name, mostly; an agent that sets it up may call it by its skill. */
const catalogMatchKeys = ({ id, name, skill }: AutomationCatalogEntry): string[] =>
  [id, name, `${name} Agent`, skill].filter(isFilledText).map(normalizeAutomationKey);

export function isCatalogAutomationAdded(
  entry: AutomationCatalogEntry,
  installed: readonly Pick<Automation, "name">[],
): boolean {
  const keys = catalogMatchKeys(entry);
  return installed.some(({ name }) => keys.includes(normalizeAutomationKey(name)));
}

export const isProvenAutomation = ({ id }: AutomationCatalogEntry): boolean =>
  getFeaturedAutomationIds().includes(id);

/** It has no form: an agent asks what it needs to know. */
const isConversationLaunchAutomation = ({ id }: AutomationCatalogEntry): boolean =>
  SETUP_REGISTRY.findById(id) === null;

/** What fits best, then what a newcomer gets along with at once. */
export function getRecommendedAutomations(
  entries: readonly AutomationCatalogEntry[],
  installed: readonly Pick<Automation, "name">[],
  availability: AutomationAvailability,
): AutomationCatalogEntry[] {
  // Sorting comes first; the filter keeps that order.
  const available = getAutomationsByPopularity(entries).filter(
    (entry) => !availability.hidden.has(entry.id) && !isCatalogAutomationAdded(entry, installed),
  );
  const { suggested, more } = splitBySuggestion(available, isProvenAutomation, availability);
  // Applies to the others alone: one that has a form but isn't proven is dropped here.
  const others = more.filter(
    (entry) => isProvenAutomation(entry) || isConversationLaunchAutomation(entry),
  );
  return [...suggested, ...others];
}
