/*
 * Checks the published automation manifest from two sides: how the validator judges altered
 * copies, and what the accessors make of the manifest as it stands. The refusal cases go through
 * errorsAfter, which edits a clone by dotted paths and passes it on with the catalogue's ids and
 * the mounted routes. The caption tests replace i18next's t with small functions over the
 * translation table, so no i18next instance has to be set up. The last test calls the accessors
 * and path helpers directly; the accessors rest on the manifest admitted when their module is
 * loaded.
 */
import { AUTOMATION_CATALOG, AUTOMATION_INTERFACE } from "@velquin/extensions/automations";
import type { TFunction } from "i18next";
import { expect, test } from "vitest";
import translation from "#/i18n/translation.json";
import {
  getAutomationIdEndpoint,
  getAutomationListPageSpec,
  getAutomationSubPageLinks,
  hasAutomationInterface,
} from "./automation-interface.ts";
import type { AutomationInterfaceManifest } from "./automation-interface-manifest.ts";
import { automationDetailPath, isAutomationsPath, MOUNTED_ROUTES } from "./automation-routes.ts";
import { translateCaptions } from "./translate-captions.ts";
import { validateInterfaceManifest } from "./validate-interface-manifest.ts";

/**
 * Featured ids are held against this set, which is why "nobody" is refused below.
 */
const catalogIds = new Set((AUTOMATION_CATALOG as { id: string }[]).map(({ id }) => id));

/** By where they stand in the manifest; what becomes undefined is taken out. */
type Changes = Record<string, unknown>;

/**
 * Sets or deletes one part per dotted path and returns the validator's errors. Numbers in a path
 * index arrays, as in pages.list.overview.tiles.0.detail, since "0" is a valid key of an array.
 */
function errorsAfter(changes: Changes, mountedRoutes: Record<string, string> = MOUNTED_ROUTES) {
  // The edits reach into nested objects, so a shallow copy would change the manifest that the
  // other tests share.
  const manifest = structuredClone(AUTOMATION_INTERFACE) as Record<string, unknown>;
  for (const [path, value] of Object.entries(changes)) {
    const names = path.split(".");
    const last = names.pop() ?? "";
    // Stops one name short of the end: for "version" no names are left and the manifest itself is
    // the parent. Every name on the way must lead to an object, or Reflect throws.
    const parent = names.reduce<object>((part, name) => Reflect.get(part, name), manifest);
    if (value === undefined) Reflect.deleteProperty(parent, last);
    else Reflect.set(parent, last, value);
  }
  return validateInterfaceManifest(manifest, { catalogIds, mountedRoutes }).errors;
}

/**
 * These parts stand or fall together. Dropping pages.list.sort alone, in a case below, gives the
 * error that the surface must be declared whole.
 */
const SUB_PAGES = {
  "routes.templates": undefined,
  "navigation.subPages": undefined,
  "pages.templates": undefined,
  "pages.list.overview": undefined,
  "pages.list.filters": undefined,
  "pages.list.sort": undefined,
  "pages.list.insights": undefined,
};
/**
 * Used together with SUB_PAGES, because the events page is also tied to the navigation that
 * SUB_PAGES takes out.
 */
const EVENTS = {
  "routes.events": undefined,
  "pages.events": undefined,
  "endpoints.webhooks": undefined,
};

// Changing filter 0's first option to "failing" yields two errors: the value now stands at options
// 0 and 2, and "all" is gone. An unknown id listed twice is reported once as a repeat and once per
// mention as missing from the catalogue.
test.each<[Changes, string[]]>([
  [{}, []],
  [{ ...SUB_PAGES, ...EVENTS }, []],
  [{ version: 1 }, ['interface.version: must be "1.0"']],
  [{ extra: 1 }, ["interface.extra: is not allowed"]],
  [{ "routes.list": "/automations/" }, ['routes.list: must be "/automations"']],
  [{ "pages.list.title": "<b>Hi</b>" }, ["pages.list.title: must not contain markup"]],
  [{ "pages.list.title": "2 < 3" }, []],
  [
    {
      "pages.list.overview.tiles.0.detail": "{{ active }}",
      "pages.list.overview.tiles.2.detail": "{{active}}",
    },
    [
      "pages.list.overview.tiles[0].detail: uses a placeholder this metric does not expose",
      "pages.list.overview.tiles[2].detail: uses a placeholder this metric does not expose",
    ],
  ],
  [
    { "pages.list.filters.0.options.0.value": "failing", "pages.list.filters.3.options": [] },
    [
      "pages.list.filters[0].options[2].value: repeats a value",
      'pages.list.filters[0].options: must offer the "all" option',
      "pages.list.filters[3].options: is not allowed",
    ],
  ],
  [
    { "pages.list.sort.default": "age" },
    ["pages.list.sort.default: must be one of the declared option values"],
  ],
  [
    {
      "endpoints.list": "//elsewhere.example",
      "endpoints.tags": "/v1/{id}",
      "endpoints.runs": "/v1/{id}/{id}",
    },
    [
      "endpoints.list: must be a rooted service-relative path",
      "endpoints.tags: must not carry a substitution",
      "endpoints.runs: must carry exactly one {id}",
    ],
  ],
  [
    { "attributes.timeout.constraints.min": 0, "attributes.name.constraints": {} },
    [
      "attributes.name.constraints: is only allowed on a number attribute",
      "attributes.timeout.constraints.min: must be the 1 this host enforces",
    ],
  ],
  [
    { featuredAutomationIds: ["nobody", "nobody"] },
    [
      "featuredAutomationIds: must not repeat an id",
      "featuredAutomationIds: nobody is not a catalog entry",
      "featuredAutomationIds: nobody is not a catalog entry",
    ],
  ],
  [
    { "pages.list.sort": undefined },
    ["interface: the sub-page surface must be declared whole; missing pages.list.sort"],
  ],
  [
    { "endpoints.webhooks": undefined },
    ["pages.events: events route, page, endpoint and navigation must be declared together"],
  ],
])("a manifest with %j is judged", (changes, errors) => {
  // The order of the errors counts too, as toEqual compares arrays element by element.
  expect(errorsAfter(changes)).toEqual(errors);
});

test("a route that the page doesn't have refuses the manifest", () => {
  // Here the manifest stays whole, and it is the host that lacks the route.
  const { events: _events, ...mounted } = MOUNTED_ROUTES;
  expect(errorsAfter({}, mounted)).toEqual(["routes.events: is not a route this host mounts"]);
  // An array ends the judging at once: the missing events route is not reported beside it.
  expect(validateInterfaceManifest([], { catalogIds, mountedRoutes: mounted }).errors).toEqual([
    "interface: must be an object",
  ]);
});

/**
 * Answers in German unless lng asks for English, so both wordings of a key can be had from one
 * function.
 */
const inGerman = ((key: keyof typeof translation, { lng = "de" }: { lng?: "de" | "en" } = {}) =>
  translation[key][lng]) as unknown as TFunction;

test("the publisher's words are shown in the user's language, unless it has changed them", () => {
  const list = getAutomationListPageSpec(inGerman);
  expect(list?.overview.tiles.find(({ metric }) => metric === "total-runs")?.label).toBe("Läufe");
  expect(list?.sort.options.map(({ label }) => label)).toEqual(["Letzter Lauf", "Läufe", "Name"]);

  // "Robots" is not the wording that the table has for the title, so it stays, while the untouched
  // overview label still turns German.
  const changed = structuredClone(AUTOMATION_INTERFACE) as AutomationInterfaceManifest;
  changed.pages.list.title = "Robots";
  const { title, overview } = translateCaptions(changed, inGerman).pages.list;
  expect([title, overview?.label]).toEqual(["Robots", "Übersicht"]);
});

test("each of the publisher's words that a page shows has a text of ours", () => {
  // Blank for the user's language, but real English when lng is given. A caption with a text of
  // ours therefore turns empty, and one without keeps its words.
  const toNothing = ((key: keyof typeof translation, { lng }: { lng?: "en" } = {}) =>
    lng ? translation[key][lng] : "") as unknown as TFunction;
  const { navigation, pages } = translateCaptions(
    AUTOMATION_INTERFACE as AutomationInterfaceManifest,
    toNothing,
  );
  const notShown = ["edit", "health", "lastRun"];
  // Returning undefined drops these keys at whatever depth they occur, so their words can't fail
  // the test.
  const left = JSON.stringify([navigation, pages], (name, part) =>
    notShown.includes(name) ? undefined : part,
  );
  // Names and values begin with small letters.
  expect(left.match(/"[A-Z{][^"]*"/g)).toBeNull();
});

test("the published manifest is admitted, and ids go into its paths encoded", () => {
  expect(hasAutomationInterface()).toBe(true);
  // The slash becomes %2F and the space %20, so the id stays one segment of the path.
  expect(getAutomationIdEndpoint("runs", "a/b c")).toBe("/v1/a%2Fb%20c/runs");
  expect(automationDetailPath("$&/b")).toBe("/automations/%24%26%2Fb");
  expect(getAutomationSubPageLinks(inGerman)?.map(({ to }) => to)).toEqual([
    "/automations",
    "/automations/events",
    "/automations/templates",
  ]);
  // A shared beginning isn't enough: /automationsx lacks the slash after the list's path.
  expect(["/automations", "/automations/x", "/automationsx"].map(isAutomationsPath)).toEqual([
    true,
    true,
    false,
  ]);
});
