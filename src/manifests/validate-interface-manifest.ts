/*
 * Checks a published manifest for the automation pages against what this host can show, and
 * gathers the faults as texts with their paths. One checker is made for each call, and its list of
 * errors is the state that all its methods share. The version is settled first; then each section
 * is checked on its own, so a fault in one doesn't hide those in another. Last come the rules that
 * span sections, about parts that have to be declared together. A single error makes the manifest
 * invalid.
 */
import { DOCUMENTATION_URL } from "#/constants/product-url.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import {
  DASHBOARD_FILTER_VALUES,
  DASHBOARD_SORT_VALUES,
  ID_ENDPOINT_NAMES,
  INSIGHTS_SHAPE,
  INTERFACE_ICON_SLUGS,
  INTERFACE_SUB_PAGE_IDS,
  OPTIONAL_PLAIN_ENDPOINT_NAMES,
  OVERVIEW_METRICS,
  PLAIN_ENDPOINT_NAMES,
} from "./automation-interface-manifest.ts";
import { isOneOf, isSlug, ManifestChecker } from "./manifest-checker.ts";

/**
 * The errors stand in the order in which the checks ran.
 */
export type ManifestValidationResult = { valid: boolean; errors: string[] };

type InterfaceValidationContext = {
  /** The ids of the ready-made automations. */
  catalogIds: ReadonlySet<string>;
  /**
   * The address pattern of each page, by the name that the manifest uses for its route.
   */
  mountedRoutes: Readonly<Record<string, string>>;
};

/**
 * This list says what may stand at the top, not what must; each section's own check decides
 * whether it can be left out.
 */
const TOP_LEVEL_KEYS = [
  "version",
  "routes",
  "navigation",
  "pages",
  "docsUrl",
  "attributes",
  "importExport",
  "endpoints",
  "featuredAutomationIds",
  "responderIntegrationIds",
];

/**
 * The slash at the end keeps out addresses that merely begin with the same letters, such as a
 * longer name.
 */
const DOCS_URL_PREFIX = `${DOCUMENTATION_URL}/`;

/** What each setting of an automation is edited with, and whether it is needed. */
const HOST_ATTRIBUTES: Partial<Record<string, { type: string; required: boolean }>> = {
  name: { type: "text", required: true },
  prompt: { type: "textarea", required: false },
  model: { type: "llm-profile", required: false },
  timeout: { type: "number", required: false },
  schedule: { type: "schedule", required: false },
};

/** Two opening braces that don't begin a name for which the metric has a value. */
const UNKNOWN_PLACEHOLDER = { automations: /\{\{(?!active\}\})/, others: /\{\{/ };

const GIT_PROVIDERS = ["github", "gitlab", "bitbucket"];
/**
 * Digits are not allowed: "my-export" passes, "export2" doesn't.
 */
const FILE_KIND_PATTERN = /^[a-z][a-z-]*$/;
/**
 * At least one letter has to come before the closing "json", so ".automation.json" passes and a
 * bare ".json" doesn't.
 */
const FILENAME_SUFFIX_PATTERN = /^\.[a-z][a-z.]*json$/;
const EVENT_SOURCE_PATTERN = /^[a-z0-9][a-z0-9.-]*$/;
/**
 * Dots, colons and question marks are left out, so neither a full address, a step to a parent
 * folder nor a query can pass. Braces are let through here and judged separately in endpoints().
 */
const ENDPOINT_PATTERN = /^\/[A-Za-z0-9/{}_-]*$/;
/**
 * "/runs/{id}/log" passes; a second {id}, or any other brace, is refused.
 */
const ID_ENDPOINT_PATTERN = /^[^{}]*\{id\}[^{}]*$/;

/**
 * As a type guard it lets the caller go on with the value as a text; anything else is refused
 * without being converted.
 */
const matches = (pattern: RegExp, value: unknown): value is string =>
  typeof value === "string" && pattern.test(value);

/**
 * The methods report a fault and go on, and turn back only where a value has the wrong shape to
 * look into. Most of them therefore begin with closedRecord or filledList, without which reading a
 * field of undefined would throw.
 */
class InterfaceChecker extends ManifestChecker {
  /** For lists in which nothing may stand twice. */
  chosen(
    value: unknown,
    path: string,
    {
      from,
      unknown,
      repeated,
      seen,
    }: {
      from: readonly string[];
      unknown: string;
      repeated: string;
      /**
       * Belongs to the caller, who makes one for each list; chosen() adds to it.
       */
      seen: Set<string>;
    },
  ): boolean {
    if (!isOneOf(from, value)) return this.fail(path, unknown);
    // A repeat is reported but still gives true: the result says whether the value is known, not
    // whether it is free of faults.
    if (seen.has(value)) this.fail(path, repeated);
    seen.add(value);
    return true;
  }

  icon(value: unknown, path: string): void {
    if (!isOneOf(INTERFACE_ICON_SLUGS, value)) {
      this.fail(path, "is not an icon this host ships");
    }
  }

  routes(routes: unknown, mounted: Readonly<Record<string, string>>): void {
    const names = ["list", "setup", "detail", "templates", "events"];
    // An object with surplus fields still gets through, so its other fields are checked as well.
    if (!this.closedRecord(routes, names, "routes")) return;
    for (const name of names) {
      const isOptional = name === "templates" || name === "events";
      // These two may be missing here. Whether they fit the rest of the manifest is decided at the
      // end of validateInterfaceManifest.
      if (isOptional && !(name in routes)) continue;
      const pattern = getOwn(mounted, name);
      // The manifest can't move a page; it has to repeat the host's own pattern. A required route
      // that is left out differs from the pattern and is reported in the same way.
      if (pattern === undefined) this.fail(`routes.${name}`, "is not a route this host mounts");
      else if (routes[name] !== pattern) this.fail(`routes.${name}`, `must be "${pattern}"`);
    }
  }

  navigation(navigation: unknown): void {
    const path = "navigation";
    if (!this.closedRecord(navigation, ["sidebar", "commandMenu", "subPages"], path)) return;
    const { sidebar, commandMenu, subPages } = navigation;
    if (this.closedRecord(sidebar, ["label"], `${path}.sidebar`)) {
      this.copies(sidebar, ["label"], `${path}.sidebar`);
    }
    const texts = ["title", "description", "keywords"];
    if (this.closedRecord(commandMenu, texts, `${path}.commandMenu`)) {
      this.copies(commandMenu, texts, `${path}.commandMenu`);
    }
    // Sub-pages may be left out, unlike the sidebar and the command menu, for which undefined is
    // reported as not being an object.
    if (subPages !== undefined) this.subPages(subPages, `${path}.subPages`);
  }

  subPages(subPages: unknown, path: string): void {
    if (!this.filledList(subPages, path)) return;
    const seen = new Set<string>();
    for (const [index, subPage] of subPages.entries()) {
      const place = `${path}[${index}]`;
      // A broken element is skipped, and the ones after it are still checked.
      if (!this.closedRecord(subPage, ["page", "label", "icon"], place)) continue;
      this.chosen(subPage.page, `${place}.page`, {
        from: INTERFACE_SUB_PAGE_IDS,
        unknown: "is not a sub-page this host serves",
        repeated: "repeats a page",
        seen,
      });
      this.copy(subPage.label, `${place}.label`);
      this.icon(subPage.icon, `${place}.icon`);
    }
  }

  pages(pages: unknown): void {
    if (!this.closedRecord(pages, ["list", "detail", "edit", "templates", "events"], "pages")) {
      return;
    }
    // All three are required. Within the list page the four parts of the surface can be missing,
    // but not some of them alone, as the check for SUB_PAGE_SURFACE sees to.
    const { list, detail, edit } = pages;
    const surface = ["overview", "filters", "sort", "insights"];
    if (this.closedRecord(list, ["title", "subtitle", ...surface], "pages.list")) {
      this.copies(list, ["title", "subtitle"], "pages.list");
      if (list.overview !== undefined) this.overview(list.overview, "pages.list.overview");
      if (list.filters !== undefined) this.filters(list.filters, "pages.list.filters");
      if (list.sort !== undefined) this.sort(list.sort, "pages.list.sort");
      if (list.insights !== undefined) this.insights(list.insights, "pages.list.insights");
    }
    if (this.closedRecord(detail, ["backLabel"], "pages.detail")) {
      this.copies(detail, ["backLabel"], "pages.detail");
    }
    if (this.closedRecord(edit, ["title"], "pages.edit")) {
      this.copies(edit, ["title"], "pages.edit");
    }
    for (const name of ["templates", "events"]) {
      const page = pages[name];
      const texts = ["title", "description"];
      if (page !== undefined && this.closedRecord(page, texts, `pages.${name}`)) {
        this.copies(page, texts, `pages.${name}`);
      }
    }
  }

  overview(overview: unknown, path: string): void {
    if (!this.closedRecord(overview, ["label", "tiles"], path)) return;
    this.copies(overview, ["label"], path);
    const { tiles } = overview;
    if (!this.filledList(tiles, `${path}.tiles`)) return;
    // One set for all tiles, so that a metric used by two of them is noticed.
    const seen = new Set<string>();
    for (const [index, tile] of tiles.entries()) this.tile(tile, `${path}.tiles[${index}]`, seen);
  }

  tile(tile: unknown, path: string, seen: Set<string>): void {
    const names = ["metric", "label", "detail", "zeroDetail", "icon"];
    if (!this.closedRecord(tile, names, path)) return;
    this.copies(tile, ["label"], path);
    this.icon(tile.icon, `${path}.icon`);
    const isKnown = this.chosen(tile.metric, `${path}.metric`, {
      from: OVERVIEW_METRICS,
      unknown: "is not a metric this host computes",
      repeated: "repeats a metric",
      seen,
    });
    // The automations metric has one value to fill in, "active": "{{active}} on" passes there and
    // "{{total}}" is refused. For the other metrics, any two opening braces are a fault.
    const unknownPlaceholder =
      UNKNOWN_PLACEHOLDER[tile.metric === "automations" ? "automations" : "others"];
    for (const name of ["detail", "zeroDetail"]) {
      const text = tile[name];
      // The text for zero is optional; the detail is not.
      if (name === "zeroDetail" && text === undefined) continue;
      // The text itself is checked first in either case. For an unknown metric the placeholders
      // are left alone, since nothing tells which of them it would have.
      if (!this.copy(text, `${path}.${name}`) || !isKnown) continue;
      if (unknownPlaceholder.test(text)) {
        this.fail(`${path}.${name}`, "uses a placeholder this metric does not expose");
      }
    }
  }

  filters(filters: unknown, path: string): void {
    if (!this.filledList(filters, path)) return;
    const seen = new Set<string>();
    for (const [index, filter] of filters.entries()) {
      this.filter(filter, `${path}[${index}]`, seen);
    }
  }

  filter(filter: unknown, path: string, seen: Set<string>): void {
    if (!this.record(filter, path)) return;
    // The id is read before the fields are checked, because it decides which are allowed: a tag
    // filter has a caption for all tags where the others have a list of options.
    const isTag = filter.id === "tag";
    this.closed(filter, ["id", "label", isTag ? "allLabel" : "options"], path);
    this.copies(filter, ["label"], path);
    const isKnown = this.chosen(filter.id, `${path}.id`, {
      from: [...Object.keys(DASHBOARD_FILTER_VALUES), "tag"],
      unknown: "is not a filter this host implements",
      repeated: "repeats a filter",
      seen,
    });
    if (isTag) this.copies(filter, ["allLabel"], path);
    else if (isKnown) {
      // The cast is needed because chosen() returns a plain boolean and doesn't narrow the id. It
      // holds here: the id is known and isn't "tag".
      const values = DASHBOARD_FILTER_VALUES[filter.id as keyof typeof DASHBOARD_FILTER_VALUES];
      this.filterOptions(filter.options, values, `${path}.options`);
    }
  }

  /** Returns the values that can be chosen. */
  options(options: unknown[], values: readonly string[], path: string, unknown: string) {
    // Only values that the host knows get in, as chosen() refuses the others before adding them.
    const seen = new Set<string>();
    for (const [index, option] of options.entries()) {
      const place = `${path}[${index}]`;
      if (!this.closedRecord(option, ["value", "label"], place)) continue;
      this.chosen(option.value, `${place}.value`, {
        from: values,
        unknown,
        repeated: "repeats a value",
        seen,
      });
      this.copies(option, ["label"], place);
    }
    return seen;
  }

  filterOptions(options: unknown, values: readonly string[], path: string): void {
    if (!Array.isArray(options) || options.length < 2) {
      this.fail(path, "must offer at least two options");
      return;
    }
    const offered = this.options(options, values, path, "is not a value this host implements");
    // An "all" that stands in the list counts even if its label is faulty, so one mistake isn't
    // reported twice.
    if (!offered.has("all")) this.fail(path, 'must offer the "all" option');
  }

  sort(sort: unknown, path: string): void {
    if (!this.closedRecord(sort, ["label", "options", "default"], path)) return;
    this.copies(sort, ["label"], path);
    // Without a usable list of options nothing is on offer, and the default is reported as well.
    const offered = this.filledList(sort.options, `${path}.options`)
      ? this.options(
          sort.options,
          DASHBOARD_SORT_VALUES,
          `${path}.options`,
          "is not a sort this host implements",
        )
      : new Set<unknown>();
    // The default may be of any type at this point, so the set is widened to be asked about it.
    if (!(offered as Set<unknown>).has(sort.default)) {
      this.fail(`${path}.default`, "must be one of the declared option values");
    }
  }

  insights(insights: unknown, path: string): void {
    if (!this.closedRecord(insights, Object.keys(INSIGHTS_SHAPE), path)) return;
    // Every section of the shape is required, and every caption in it; a missing section is
    // reported as not being an object.
    for (const [section, names] of Object.entries(INSIGHTS_SHAPE)) {
      const captions = insights[section];
      if (this.closedRecord(captions, names, `${path}.${section}`)) {
        this.copies(captions, names, `${path}.${section}`);
      }
    }
  }

  attributes(attributes: unknown): void {
    if (!this.record(attributes, "attributes")) return;
    const names = Object.keys(attributes);
    // An empty object is refused. Otherwise, an attribute of the host that the manifest leaves out
    // is not reported.
    if (names.length === 0) this.fail("attributes", "must declare at least one attribute");
    for (const name of names) {
      const path = `attributes.${name}`;
      const host = getOwn(HOST_ATTRIBUTES, name);
      if (host) this.attribute(attributes[name], host, path);
      else this.fail(path, "is not a settable attribute");
    }
  }

  attribute(attribute: unknown, host: { type: string; required: boolean }, path: string): void {
    const names = ["type", "label", "help", "required", "constraints"];
    if (!this.closedRecord(attribute, names, path)) return;
    const { type, help, required, constraints } = attribute;
    // The manifest describes the control but can't choose it: for "timeout", any type but "number"
    // is refused.
    if (type !== host.type) {
      this.fail(`${path}.type`, `must be "${host.type}", the control this host renders`);
    }
    // Help is checked only where it is given; the label is needed in any case.
    this.copies(attribute, help === undefined ? ["label"] : ["label", "help"], path);
    // The flag has to be written out even when it is false, since undefined differs from false.
    if (required !== host.required) {
      this.fail(`${path}.required`, `must be ${host.required}, what this host enforces`);
    }
    if (constraints === undefined) return;
    const place = `${path}.constraints`;
    if (host.type !== "number") this.fail(place, "is only allowed on a number attribute");
    else if (this.closedRecord(constraints, ["min", "max"], place)) {
      const { min, max } = constraints;
      // A minimum may be left out, but if it stands there it can be nothing but 1.
      if (min !== undefined && min !== 1) {
        this.fail(`${place}.min`, "must be the 1 this host enforces");
      }
      // Number.isInteger refuses texts, so "5" fails; Number() merely satisfies the compiler. A
      // maximum of 1 is the lowest that passes.
      if (max !== undefined && !(Number.isInteger(max) && Number(max) >= 1)) {
        this.fail(`${place}.max`, "must be a positive integer");
      }
    }
  }

  importExport(importExport: unknown): void {
    const path = "importExport";
    const names = ["fileKind", "fileVersion", "filenameSuffix", "importDefaults"];
    if (!this.closedRecord(importExport, names, path)) return;
    const { fileKind, fileVersion, filenameSuffix, importDefaults } = importExport;
    if (!matches(FILE_KIND_PATTERN, fileKind)) {
      this.fail(`${path}.fileKind`, "must be a lowercase slug");
    }
    // The number is meant, so the text "1" is refused.
    if (fileVersion !== 1) this.fail(`${path}.fileVersion`, "must be 1");
    if (!matches(FILENAME_SUFFIX_PATTERN, filenameSuffix)) {
      this.fail(`${path}.filenameSuffix`, "must be a .json suffix");
    }
    const place = `${path}.importDefaults`;
    if (!this.closedRecord(importDefaults, ["repoProvider", "placeholderEventSource"], place)) {
      return;
    }
    if (!isOneOf(GIT_PROVIDERS, importDefaults.repoProvider)) {
      this.fail(`${place}.repoProvider`, "is not a supported provider");
    }
    if (!matches(EVENT_SOURCE_PATTERN, importDefaults.placeholderEventSource)) {
      this.fail(`${place}.placeholderEventSource`, "must be a lowercase event source");
    }
  }

  endpoints(endpoints: unknown): void {
    const plain = [...PLAIN_ENDPOINT_NAMES, ...OPTIONAL_PLAIN_ENDPOINT_NAMES];
    if (!this.closedRecord(endpoints, [...plain, ...ID_ENDPOINT_NAMES], "endpoints")) return;
    for (const name of [...plain, ...ID_ENDPOINT_NAMES]) {
      // An optional endpoint may be absent, but once its name is there, its path has to pass the
      // same checks.
      if (isOneOf(OPTIONAL_PLAIN_ENDPOINT_NAMES, name) && !(name in endpoints)) continue;
      const endpoint = endpoints[name];
      const path = `endpoints.${name}`;
      // The pattern allows slashes next to each other, so they need a test of their own. It runs
      // second, when the endpoint is known to be a text.
      if (!matches(ENDPOINT_PATTERN, endpoint) || endpoint.includes("//")) {
        this.fail(path, "must be a rooted service-relative path");
      } else if (isOneOf(ID_ENDPOINT_NAMES, name)) {
        // An endpoint for a single item needs the place for its id; the plain ones are refused for
        // any brace.
        if (!ID_ENDPOINT_PATTERN.test(endpoint)) this.fail(path, "must carry exactly one {id}");
      } else if (/[{}]/.test(endpoint)) this.fail(path, "must not carry a substitution");
    }
  }

  slugs(ids: unknown, path: string): string[] {
    if (!this.filledList(ids, path)) return [];
    // fail() returns false, so a faulty id is reported and dropped in one step.
    const accepted = ids.filter(
      (id) => isSlug(id) || this.fail(path, "must contain only lowercase slugs"),
    ) as string[];
    // However many repeats there are, they are reported once: ["a", "a", "b"] has two different
    // ids among three. The repeats stay in the result.
    if (new Set(accepted).size < accepted.length) this.fail(path, "must not repeat an id");
    return accepted;
  }
}

/** What stands at a path of names; nothing where a part of it is no object. */
const at = (value: unknown, path: string): unknown =>
  path
    .split(".")
    .reduce((parent, name) => (isRecord(parent) ? getOwn(parent, name) : undefined), value);

/** Each of these pages leads to the others, so they come together or not at all. */
const SUB_PAGE_SURFACE = [
  "routes.templates",
  "navigation.subPages",
  "pages.templates",
  "pages.list.overview",
  "pages.list.filters",
  "pages.list.sort",
  "pages.list.insights",
];

/**
 * The fourth part, the entry in the navigation, lies in a list that a path of names can't reach;
 * hasEventsSubPage looks for it.
 */
const EVENTS_SURFACE = ["routes.events", "pages.events", "endpoints.webhooks"];

function hasEventsSubPage(manifest: Record<string, unknown>): boolean {
  const subPages = at(manifest, "navigation.subPages");
  // Elements that are no objects give undefined here instead of throwing, which matters because
  // this runs even after the navigation was found faulty.
  return Array.isArray(subPages) && subPages.some((entry) => at(entry, "page") === "events");
}

/** Tells everything that is wrong with a manifest for the automation pages. One fault refuses it. */
export function validateInterfaceManifest(
  candidate: unknown,
  { catalogIds, mountedRoutes }: InterfaceValidationContext,
): ManifestValidationResult {
  const checker = new InterfaceChecker();
  // A function, so that validity is worked out from the errors at the moment of returning.
  const result = () => ({ valid: checker.errors.length === 0, errors: checker.errors });
  if (!checker.record(candidate, "interface")) return result();
  if (candidate.version !== "1.0") {
    // Of a later format, the rules below say nothing.
    checker.fail("interface.version", 'must be "1.0"');
    return result();
  }

  // From here on nothing returns early, so the publisher gets the faults of all sections at once.
  checker.closed(candidate, TOP_LEVEL_KEYS, "interface");
  checker.routes(candidate.routes, mountedRoutes);
  checker.navigation(candidate.navigation);
  checker.pages(candidate.pages);
  const { docsUrl } = candidate;
  if (typeof docsUrl !== "string" || !docsUrl.startsWith(DOCS_URL_PREFIX)) {
    checker.fail("docsUrl", `must start with ${DOCS_URL_PREFIX}`);
  }
  checker.attributes(candidate.attributes);
  checker.importExport(candidate.importExport);
  checker.endpoints(candidate.endpoints);
  // slugs() hands back the well-formed ids alone, so a malformed one isn't also reported as
  // missing from the catalogue.
  for (const id of checker.slugs(candidate.featuredAutomationIds, "featuredAutomationIds")) {
    if (!catalogIds.has(id)) checker.fail("featuredAutomationIds", `${id} is not a catalog entry`);
  }
  // These ids are checked for their form and for repeats, but not looked up.
  checker.slugs(candidate.responderIntegrationIds, "responderIntegrationIds");

  const missing = SUB_PAGE_SURFACE.filter((path) => at(candidate, path) === undefined);
  // None missing is fine, and so are all seven; from one to six, the manifest is refused and the
  // gaps are named.
  if (missing.length > 0 && missing.length < SUB_PAGE_SURFACE.length) {
    const names = missing.join(", ");
    checker.fail("interface", `the sub-page surface must be declared whole; missing ${names}`);
  }
  const eventsSurface = [
    ...EVENTS_SURFACE.map((path) => at(candidate, path)),
    hasEventsSubPage(candidate),
  ];
  // Either all four parts are there or none. A manifest with the events route alone is refused, as
  // is one that has all but the webhooks endpoint.
  if (eventsSurface.some(Boolean) && !eventsSurface.every(Boolean)) {
    checker.fail(
      "pages.events",
      "events route, page, endpoint and navigation must be declared together",
    );
  }
  return result();
}
