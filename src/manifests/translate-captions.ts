/*
 * Walks the whole interface manifest and swaps its English captions for those of the app's
 * language. On the way down it builds a dotted place for every part, such as "pages.list.title",
 * and looks this up in the table of keys. A caption is replaced only if it still equals our own
 * English text for that key; all else comes through with its value unchanged. A new caption in the
 * manifest therefore stays as published until its place is added to the table.
 */
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import type { AutomationInterfaceManifest } from "./automation-interface-manifest.ts";

/**
 * The publisher of the manifest writes English only. These are our texts for its words, by their
 * place: one English word can have several meanings.
 */
const KEY_BY_PLACE: Record<string, I18nKey> = {
  "navigation.sidebar.label": I18nKey.FACTORIES$AUTOMATIONS_NAV,
  "navigation.commandMenu.title": I18nKey.FACTORIES$AUTOMATIONS_NAV,
  "navigation.commandMenu.description": I18nKey.COMMAND_MENU$AUTOMATIONS_DESCRIPTION,
  "navigation.commandMenu.keywords": I18nKey.COMMAND_MENU$AUTOMATIONS_KEYWORDS,
  "navigation.subPages.list.label": I18nKey.CONVERSATION$OVERVIEW,
  "navigation.subPages.events.label": I18nKey.AUTOMATIONS$EVENTS$TITLE,
  "navigation.subPages.templates.label": I18nKey.AUTOMATIONS$TEMPLATES$TITLE,
  "pages.list.title": I18nKey.FACTORIES$AUTOMATIONS_NAV,
  "pages.list.subtitle": I18nKey.AUTOMATIONS$SUBTITLE,
  "pages.list.overview.label": I18nKey.CONVERSATION$OVERVIEW,
  "pages.list.overview.tiles.automations.label": I18nKey.FACTORIES$AUTOMATIONS_NAV,
  "pages.list.overview.tiles.automations.detail": I18nKey.AUTOMATIONS$OVERVIEW$ACTIVE_COUNT,
  "pages.list.overview.tiles.automations.zeroDetail": I18nKey.AUTOMATIONS$OVERVIEW$NONE_YET,
  "pages.list.overview.tiles.needs-attention.label": I18nKey.AUTOMATIONS$OVERVIEW$NEEDS_ATTENTION,
  "pages.list.overview.tiles.needs-attention.detail": I18nKey.FEATURED_AUTOMATIONS$LAST_RUN_FAILED,
  "pages.list.overview.tiles.needs-attention.zeroDetail": I18nKey.AUTOMATIONS$OVERVIEW$ALL_GOOD,
  "pages.list.overview.tiles.total-runs.label": I18nKey.AUTOMATIONS$OVERVIEW$RUNS,
  "pages.list.overview.tiles.total-runs.detail": I18nKey.AUTOMATIONS$OVERVIEW$ALL_RUNS,
  "pages.list.overview.tiles.average-duration.label": I18nKey.AUTOMATIONS$OVERVIEW$AVERAGE_DURATION,
  "pages.list.overview.tiles.average-duration.detail": I18nKey.AUTOMATIONS$OVERVIEW$FINISHED_RUNS,
  "pages.list.filters.status.label": I18nKey.COMMON$STATUS,
  "pages.list.filters.status.options.all.label": I18nKey.RECOMMENDED_AUTOMATIONS$FILTER_ALL,
  "pages.list.filters.status.options.active.label": I18nKey.AUTOMATIONS$ACTIVE,
  "pages.list.filters.status.options.failing.label": I18nKey.AUTOMATIONS$FILTER_FAILING,
  "pages.list.filters.status.options.disabled.label": I18nKey.AUTOMATIONS$FILTER_TURNED_OFF,
  "pages.list.filters.trigger.label": I18nKey.AUTOMATIONS$DETAIL$TRIGGER,
  "pages.list.filters.trigger.options.all.label": I18nKey.RECOMMENDED_AUTOMATIONS$FILTER_ALL,
  "pages.list.filters.trigger.options.schedule.label": I18nKey.AUTOMATIONS$DETAIL$TRIGGER_SCHEDULE,
  "pages.list.filters.trigger.options.event.label": I18nKey.AUTOMATIONS$DETAIL$TRIGGER_EVENT,
  "pages.list.filters.created_by.label": I18nKey.AUTOMATIONS$DETAIL$CREATED_BY,
  "pages.list.filters.created_by.options.all.label": I18nKey.AUTOMATIONS$FILTER_ANYONE,
  "pages.list.filters.created_by.options.me.label": I18nKey.AUTOMATIONS$RUN_AS_ME,
  "pages.list.filters.created_by.options.others.label": I18nKey.AUTOMATIONS$FILTER_OTHERS,
  "pages.list.filters.created_by.options.service.label":
    I18nKey.AUTOMATIONS$FILTER_SERVICE_ACCOUNTS,
  "pages.list.filters.tag.label": I18nKey.AUTOMATIONS$FILTER_TAG,
  "pages.list.filters.tag.allLabel": I18nKey.AUTOMATIONS$FILTER_ALL_TAGS,
  "pages.list.sort.label": I18nKey.CONVERSATION_PANEL$SORT_BY,
  "pages.list.sort.options.last-run.label": I18nKey.AUTOMATIONS$DETAIL$LAST_RUN,
  "pages.list.sort.options.runs.label": I18nKey.AUTOMATIONS$OVERVIEW$RUNS,
  "pages.list.sort.options.name.label": I18nKey.AUTOMATIONS$NAME,
  "pages.list.insights.stats.runs": I18nKey.AUTOMATIONS$OVERVIEW$RUNS,
  "pages.list.insights.stats.recentSuccess": I18nKey.AUTOMATIONS$OVERVIEW$RECENT_SUCCESS,
  "pages.list.insights.stats.averageDuration": I18nKey.AUTOMATIONS$OVERVIEW$AVERAGE_DURATION,
  "pages.detail.backLabel": I18nKey.AUTOMATIONS$DETAIL$BACK,
  "pages.templates.title": I18nKey.AUTOMATIONS$TEMPLATES$TITLE,
  "pages.templates.description": I18nKey.AUTOMATIONS$TEMPLATES$DESCRIPTION,
  "pages.events.title": I18nKey.AUTOMATIONS$EVENTS$TITLE,
  "pages.events.description": I18nKey.AUTOMATIONS$EVENTS$DESCRIPTION,
};

/** Lists are known by what tells their elements from each other. */
const getElementName = (element: unknown) =>
  isRecord(element) ? (element.page ?? element.metric ?? element.id ?? element.value) : element;

/**
 * Calls itself for each part inside a list or object and builds new ones around the results, so
 * the manifest that was passed in is not changed.
 */
function translatePart(part: unknown, place: string, t: TFunction): unknown {
  // The root has an empty place. Without this case the first names would begin with a dot and
  // match nothing in the table.
  const translateInside = (name: string, inner: unknown) =>
    translatePart(inner, place ? `${place}.${name}` : name, t);
  if (Array.isArray(part)) {
    // Elements go by name and not by index, so the publisher can reorder a list. In
    // "navigation.subPages", an element with page "events" gives its label the place
    // "navigation.subPages.events.label".
    return part.map((element) => translateInside(String(getElementName(element)), element));
  }
  if (isRecord(part)) {
    // The names of the fields stay as they are, since the code that reads the manifest relies on
    // them; the values alone can change.
    return Object.fromEntries(
      Object.entries(part).map(([name, inner]) => [name, translateInside(name, inner)]),
    );
  }
  // Single values end up here, among them numbers and flags as well as texts. A place such as
  // "version" has no key.
  const key = KEY_BY_PLACE[place];
  if (!key) return part;
  // Whoever shows a text fills its placeholders.
  const skipInterpolation = true;
  // Where the publisher has changed the word, our text may say something else.
  const isOurs = t(key, { lng: "en", skipInterpolation }) === part;
  // If our English text is "Overview" and the manifest says "Overview", the reader gets the
  // translation; if it says "Summary", that word is shown in every language. Both lookups leave
  // placeholders unfilled: the comparison needs them as written, and "{{active}}" has to survive
  // until the number is known.
  return isOurs ? t(key, { skipInterpolation }) : part;
}

/** The manifest with the words that pages show in the language of `t`. */
export const translateCaptions = (manifest: AutomationInterfaceManifest, t: TFunction) =>
  translatePart(manifest, "", t) as AutomationInterfaceManifest;
