// What the automation pages can show. A manifest chooses among it and names it; it can't add to it.

export const INTERFACE_SUB_PAGE_IDS = ["list", "events", "templates"] as const;

export const INTERFACE_ICON_SLUGS = [
  "layout-dashboard",
  "sparkles",
  "library",
  "bot",
  "circle-alert",
  "activity",
  "timer",
  "shield-check",
] as const;
/**
 * Derived from the list above, so an icon added there is allowed in the types at once.
 */
export type InterfaceIconSlug = (typeof INTERFACE_ICON_SLUGS)[number];

export const OVERVIEW_METRICS = [
  "automations",
  "needs-attention",
  "total-runs",
  "average-duration",
] as const;
export type OverviewMetric = (typeof OVERVIEW_METRICS)[number];

/**
 * The keys become DashboardFilterId, so a new key here is also a new id that a dashboard filter
 * may have.
 */
export const DASHBOARD_FILTER_VALUES = {
  status: ["all", "active", "failing", "disabled"],
  trigger: ["all", "schedule", "event"],
  created_by: ["all", "me", "others", "service"],
} as const;
export type DashboardFilterId = keyof typeof DASHBOARD_FILTER_VALUES;

export const DASHBOARD_SORT_VALUES = ["last-run", "runs", "name"] as const;
export type DashboardSort = (typeof DASHBOARD_SORT_VALUES)[number];

/**
 * The keys and entries become the required keys of AutomationInsightCaptions, so an entry added
 * here makes each typed set of captions without it fail to compile.
 */
export const INSIGHTS_SHAPE = {
  health: ["healthy", "failing", "running", "disabled", "neverRun", "checking"],
  lastRun: ["label", "never", "justNow"],
  stats: ["runs", "recentSuccess", "averageDuration"],
} as const;
type InsightsShape = typeof INSIGHTS_SHAPE;

export const PLAIN_ENDPOINT_NAMES = [
  "list",
  "health",
  "capabilities",
  "validate",
  "createPrompt",
  "createPlugin",
] as const;
/**
 * Kept apart from the list above for code that reads the lists; the endpoints type treats both
 * alike, as optional.
 */
export const OPTIONAL_PLAIN_ENDPOINT_NAMES = [
  "createBundle",
  "uploads",
  "tags",
  "webhooks",
] as const;
/**
 * Unlike the plain endpoints, these four are required in the manifest's endpoints.
 */
export const ID_ENDPOINT_NAMES = ["detail", "dispatch", "runs", "tarball"] as const;

export type PlainEndpointName =
  (typeof PLAIN_ENDPOINT_NAMES)[number] | (typeof OPTIONAL_PLAIN_ENDPOINT_NAMES)[number];
export type IdEndpointName = (typeof ID_ENDPOINT_NAMES)[number];

type PageIdentity = { title: string; description: string };

export type OverviewTile = {
  metric: OverviewMetric;
  label: string;
  detail: string;
  zeroDetail?: string;
  icon: InterfaceIconSlug;
};

type FilterOption<Value extends string = string> = { value: Value; label: string };

/**
 * The id tells the two forms apart. A tag filter has no options in the manifest, just a label for
 * "all". The options of the other form take any string as a value, so the type doesn't tie them to
 * DASHBOARD_FILTER_VALUES.
 */
export type DashboardFilter =
  | { id: DashboardFilterId; label: string; options: FilterOption[] }
  | { id: "tag"; label: string; allLabel: string };

/**
 * Maps each section to one text per entry: lastRun, for example, needs label, never and justNow.
 */
export type AutomationInsightCaptions = {
  [Section in keyof InsightsShape]: Record<InsightsShape[Section][number], string>;
};

export type AutomationListPageSpec = {
  overview: { label: string; tiles: OverviewTile[] };
  filters: DashboardFilter[];
  /**
   * Both the options and the default are limited to DASHBOARD_SORT_VALUES, but the type doesn't
   * demand that the default is among the options.
   */
  sort: { label: string; options: FilterOption<DashboardSort>[]; default: DashboardSort };
  insights: AutomationInsightCaptions;
};

/** What the publisher of the ready-made automations says about the pages that show automations. */
export type AutomationInterfaceManifest = {
  version: "1.0";
  navigation: {
    sidebar: { label: string };
    commandMenu: { title: string; description: string; keywords: string };
    /**
     * May be left out, and the type allows an id without its page text under pages, or the
     * reverse.
     */
    subPages?: {
      page: (typeof INTERFACE_SUB_PAGE_IDS)[number];
      label: string;
      icon: InterfaceIconSlug;
    }[];
  };
  pages: {
    /**
     * Title and subtitle are required, while overview, filters, sort and insights may each be
     * missing, so readers must check them one at a time.
     */
    list: { title: string; subtitle: string } & Partial<AutomationListPageSpec>;
    detail: { backLabel: string };
    edit: { title: string };
    templates?: PageIdentity;
    events?: PageIdentity;
  };
  docsUrl: string;
  importExport: {
    fileKind: string;
    /**
     * The literal type allows no version but 1, so a new file version needs a change here as well
     * as in the manifest.
     */
    fileVersion: 1;
    filenameSuffix: string;
    importDefaults: { repoProvider: string; placeholderEventSource: string };
  };
  endpoints: Partial<Record<PlainEndpointName, string>> & Record<IdEndpointName, string>;
  featuredAutomationIds: string[];
  responderIntegrationIds: string[];
};
