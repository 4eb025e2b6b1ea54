/*
 * Defines the schema for the data that describes the automations interface: routes, navigation,
 * page texts, form attributes, import and export settings, and endpoint paths. Small helpers build
 * the repeated shapes, and the exported rule puts them together once, when the module loads. The
 * helpers are constants, so they must stay above the rule that calls them. The objects built here
 * are strict: a key that the rule does not name makes the data fail, so a new key has to be added
 * here too.
 */
import { z } from "zod";
import { icon } from "./automation-rules.ts";
import { caption, listOf, slug, text } from "./catalogue-rules.ts";

/**
 * Turns each name into a required caption: captions("title", "description") refuses an object that
 * lacks either key or has a third.
 */
const captions = <Name extends string>(...names: Name[]) =>
  z.strictObject(Object.fromEntries(names.map((name) => [name, caption])));

/** A list that holds each of the values once, with something to show for it. */
const oneOfEach = (key: string, values: string[], shown: z.core.$ZodLooseShape) =>
  listOf(z.strictObject({ [key]: z.enum(values), ...shown }), (item) => item[key]).refine(
    (items) => items.length === values.length,
  );

/**
 * The values fix which options must exist, while the data supplies their labels.
 */
const choices = (...values: string[]) => oneOfEach("value", values, { label: caption });

/**
 * Adds "all" to the given values, so filter("trigger", "schedule", "event") demands three options.
 */
const filter = (id: string, ...values: string[]) =>
  z.strictObject({ id: z.literal(id), label: caption, options: choices("all", ...values) });

/**
 * The data must state `required` itself, with exactly the value given here; leaving it out fails
 * even where that value is false. Constraints may be absent, but if present need a min of 1 and a
 * whole max of at least 1.
 */
const attribute = (type: string, required = false) =>
  z.strictObject({
    type: z.literal(type),
    label: caption,
    help: caption.optional(),
    required: z.literal(required),
    constraints: z.strictObject({ min: z.literal(1), max: z.int().min(1) }).optional(),
  });

/**
 * Accepts "/v1/tags", but not "/", a trailing slash, a query or a placeholder.
 */
const endpoint = z.string().regex(/^(\/[\w-]+)+$/);
/**
 * Needs "{id}" exactly once, as a whole segment: "/{id}/runs" passes, "/runs" and "/{id}/{id}"
 * fail.
 */
const itemEndpoint = z.string().regex(/^(\/[\w-]+)*\/\{id\}(\/[\w-]+)*$/);

/**
 * The filters are a tuple, so their order counts as well as their ids. The sort default repeats
 * the values of the sort options; change both together, or a default could pass that has no
 * option.
 */
export const interfaceRule = z.strictObject({
  version: z.literal("1.0"),
  routes: z.strictObject({
    list: z.literal("/automations"),
    setup: z.literal("/automations/new/:automationId"),
    detail: z.literal("/automations/:automationId"),
    templates: z.literal("/automations/templates"),
    events: z.literal("/automations/events"),
  }),
  navigation: z.strictObject({
    sidebar: captions("label"),
    commandMenu: captions("title", "description", "keywords"),
    subPages: oneOfEach("page", ["list", "events", "templates"], { label: caption, icon }),
  }),
  pages: z.strictObject({
    list: z.strictObject({
      title: caption,
      subtitle: caption,
      overview: z.strictObject({
        label: caption,
        tiles: oneOfEach(
          "metric",
          ["automations", "needs-attention", "total-runs", "average-duration"],
          { label: caption, detail: caption, zeroDetail: caption.optional(), icon },
        ),
      }),
      filters: z.tuple([
        filter("status", "active", "failing", "disabled"),
        filter("trigger", "schedule", "event"),
        filter("created_by", "me", "others", "service"),
        z.strictObject({ id: z.literal("tag"), label: caption, allLabel: caption }),
      ]),
      sort: z.strictObject({
        label: caption,
        options: choices("last-run", "runs", "name"),
        default: z.enum(["last-run", "runs", "name"]),
      }),
      insights: z.strictObject({
        health: captions("healthy", "failing", "running", "disabled", "neverRun", "checking"),
        lastRun: captions("label", "never", "justNow"),
        stats: captions("runs", "recentSuccess", "averageDuration"),
      }),
    }),
    detail: captions("backLabel"),
    edit: captions("title"),
    templates: captions("title", "description"),
    events: captions("title", "description"),
  }),
  docsUrl: text.startsWith("https://docs.velquin.example/"),
  attributes: z.strictObject({
    name: attribute("text", true),
    prompt: attribute("textarea"),
    model: attribute("llm-profile"),
    timeout: attribute("number"),
    schedule: attribute("schedule"),
  }),
  importExport: z.strictObject({
    fileKind: z.string().regex(/^[a-z][a-z-]*$/),
    fileVersion: z.literal(1),
    filenameSuffix: z.string().regex(/^\.[a-z][a-z.]*json$/),
    importDefaults: z.strictObject({
      repoProvider: z.enum(["github", "gitlab", "bitbucket"]),
      placeholderEventSource: z.string().regex(/^[a-z0-9][a-z0-9.-]*$/),
    }),
  }),
  endpoints: z.strictObject({
    list: endpoint,
    health: endpoint,
    capabilities: endpoint,
    validate: endpoint,
    createPrompt: endpoint,
    createPlugin: endpoint,
    createBundle: endpoint,
    uploads: endpoint,
    tags: endpoint,
    webhooks: endpoint,
    detail: itemEndpoint,
    dispatch: itemEndpoint,
    runs: itemEndpoint,
    tarball: itemEndpoint,
  }),
  featuredAutomationIds: listOf(slug, String),
  responderIntegrationIds: listOf(slug, String),
});
