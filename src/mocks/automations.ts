/*
 * Mocks the REST interface for automations, from listing and creating to patching, dispatching and
 * deleting, on top of a map seeded from the fixtures. Both creating routes end in one function
 * that builds the record, stores it and answers with it. The draft routes are spliced in with a
 * store of their own, while the factory routes are handed the same map as the handlers here. Run
 * histories are read from the fixtures and not added to, so a dispatched run does not show up in
 * them.
 */
import { delay, http, HttpResponse } from "msw";
import type {
  Automation,
  AutomationRunPage,
  AutomationTagCount,
  AutomationTrigger,
  RepositorySource,
} from "#/types/automation.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import { MOCK_AUTOMATION_CAPABILITIES } from "./automation-capabilities.ts";
import { automationDraftHandlers } from "./automation-drafts.ts";
import { createPendingRun, MOCK_AUTOMATION_RUNS, MOCK_AUTOMATIONS } from "./automation-fixtures.ts";
import { createFactoryHandlers } from "./factories.ts";
import { readPage } from "./read-page.ts";
import { refuse } from "./refuse.ts";
import { validateTrigger } from "./validate-automation.ts";

/**
 * Insertion order is the order of the list. Setting an existing id keeps its place, so a patched
 * automation does not move, and a new one goes to the end.
 */
const automations = new Map(MOCK_AUTOMATIONS.map((automation) => [automation.id, automation]));

/**
 * Tallies equal strings in order of first appearance: a, b, a gives a 2 and b 1.
 */
function countEach<Value extends string>(values: Value[]): Map<Value, number> {
  const counts = new Map<Value, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return counts;
}

type CreateRequest = Pick<Automation, "name" | "trigger" | "prompt" | "model" | "timeout"> & {
  repos?: RepositorySource[];
  plugins?: { source: string }[];
};

/**
 * Stores the record and returns the finished 201 response, not the record. The details are spread
 * last and win over the defaults. The prompt is not taken from the request here, so callers have
 * to pass it in the details.
 */
function create(
  { name, trigger, model = null, timeout }: CreateRequest,
  details: Partial<Automation>,
) {
  const now = new Date().toISOString();
  // Only a cron trigger has a timezone to copy onto the record.
  const timezone = trigger.type === "cron" ? trigger.timezone : undefined;
  const automation: Automation = {
    id: randomUUID(),
    name,
    model,
    trigger,
    enabled: true,
    created_at: now,
    updated_at: now,
    last_triggered_at: null,
    ...(typeof timeout === "number" && { timeout }),
    ...(timezone && { timezone }),
    ...details,
  };
  automations.set(automation.id, automation);
  return HttpResponse.json(automation, { status: 201 });
}

/** What was sent for the repositories, in place of those that the record names. */
const replaceRepos = (
  metadata: Record<string, unknown>,
  repos: RepositorySource[] | null | undefined,
) => ({ ...metadata, repos: repos?.length ? repos : undefined });

const PATH = "*/api/automation/v1";
type Params = { id: string };

const refuseUnknown = () => refuse(404, "Automation not found");

/**
 * The first handler that matches answers, so the fixed paths for tags, capabilities and drafts
 * must stand before the one with a bare id, or they would be looked up as automations and get a
 * 404.
 */
export const automationHandlers = [
  http.get("*/api/automation/health", async () => {
    await delay(100);
    return HttpResponse.json({ status: "ok" });
  }),
  http.post(`${PATH}/telemetry/consent`, () => new HttpResponse(null, { status: 204 })),
  http.get(PATH, async ({ request }) => {
    await delay(300);
    const query = new URL(request.url).searchParams;
    const tag = query.get("tag");
    const factoryId = query.get("factory_id");
    // A missing or empty parameter does not filter, and when both are given an automation must
    // satisfy both.
    const found = [...automations.values()].filter(
      ({ tags, factory_id }) =>
        (!tag || tags?.includes(tag)) && (!factoryId || factory_id === factoryId),
    );
    // The total is taken after filtering but before paging.
    return HttpResponse.json({ automations: readPage(found, request), total: found.length });
  }),
  http.get(`${PATH}/tags`, async () => {
    await delay(100);
    // An automation with two tags counts once under each. The fixtures give software-factory 2 and
    // code-review 1.
    const counts = countEach([...automations.values()].flatMap(({ tags = [] }) => tags));
    const tags = Array.from(counts, ([tag, count]): AutomationTagCount => ({ tag, count }));
    return HttpResponse.json({ tags });
  }),
  http.get(`${PATH}/capabilities`, async () => {
    await delay(200);
    return HttpResponse.json(MOCK_AUTOMATION_CAPABILITIES);
  }),
  http.post<never, { draft?: { trigger?: AutomationTrigger } }>(
    `${PATH}/validate`,
    async ({ request }) => {
      await delay(200);
      const { draft } = await request.json();
      const errors = validateTrigger(draft?.trigger);
      // A faulty trigger is still answered with status 200; the verdict is in the body.
      return HttpResponse.json({ valid: errors.length === 0, errors });
    },
  ),
  http.post(`${PATH}/uploads`, async ({ request }) => {
    await delay(200);
    const name = new URL(request.url).searchParams.get("name") || "automation";
    // Encoding keeps the name within one path segment: a/b becomes a%2Fb. The random id keeps two
    // uploads of the same name apart.
    const file = `${encodeURIComponent(name)}-${randomUUID()}.tar.gz`;
    return HttpResponse.json({ tarball_path: `vq-internal://uploads/${file}` });
  }),
  http.post<never, CreateRequest>(PATH, async ({ request }) => {
    await delay(200);
    // Overrides the prompt with null even if the request holds one; only the preset route below
    // records it.
    return create(await request.json(), { prompt: null });
  }),
  ...automationDraftHandlers,
  ...createFactoryHandlers(automations),
  http.post<{ kind: string }, CreateRequest>(
    `${PATH}/preset/:kind`,
    async ({ params: { kind }, request }) => {
      await delay(200);
      // Checked before the body is read, so an unknown kind creates nothing.
      if (kind !== "prompt" && kind !== "plugin") return refuse(404, "Unknown preset kind");
      const body = await request.json();
      const { prompt, plugins, repos } = body;
      // Plugins arrive as objects but are stored as their source strings, the form that the
      // fixtures use too.
      return create(body, {
        prompt,
        preset_metadata: replaceRepos({ preset_type: kind, prompt }, repos),
        ...(plugins && { plugins: plugins.map(({ source }) => source) }),
      });
    },
  ),
  http.get<Params>(`${PATH}/:id/runs`, async ({ params, request }) => {
    await delay(200);
    if (!automations.has(params.id)) return refuseUnknown();
    // An automation without a history, such as the fifth fixture or a newly created one, gets an
    // empty page and not a 404.
    const runs = MOCK_AUTOMATION_RUNS.get(params.id) ?? [];
    // The counts cover the whole history, not the page, and leave out statuses that do not occur.
    // The first fixture gives COMPLETED 8 and FAILED 2 whichever page is asked for.
    const page: AutomationRunPage = {
      runs: readPage(runs, request),
      total: runs.length,
      status_counts: Object.fromEntries(countEach(runs.map(({ status }) => status))),
    };
    return HttpResponse.json(page);
  }),
  http.get<Params>(`${PATH}/:id`, async ({ params }) => {
    await delay(200);
    const automation = automations.get(params.id);
    return automation ? HttpResponse.json(automation) : refuseUnknown();
  }),
  http.patch<Params, Partial<Automation> & { repos?: RepositorySource[] | null }>(
    `${PATH}/:id`,
    async ({ params, request }) => {
      await delay(200);
      // The repositories are split off because they belong in the preset metadata, not at the top
      // level of the record.
      const { repos, ...changes } = await request.json();
      const stored = automations.get(params.id);
      if (!stored) return refuseUnknown();
      // Builds a new object, which leaves the exported fixture untouched. Missing repositories
      // keep the metadata as it is; null or an empty list sets them to undefined, which JSON then
      // leaves out of the answer.
      const automation: Automation = {
        ...stored,
        ...changes,
        preset_metadata:
          repos === undefined
            ? stored.preset_metadata
            : replaceRepos(stored.preset_metadata ?? {}, repos),
        updated_at: new Date().toISOString(),
      };
      automations.set(params.id, automation);
      return HttpResponse.json(automation);
    },
  ),
  http.post<Params>(`${PATH}/:id/dispatch`, async ({ params }) => {
    await delay(200);
    if (!automations.has(params.id)) return refuseUnknown();
    return HttpResponse.json(createPendingRun(), { status: 201 });
  }),
  http.delete<Params>(`${PATH}/:id`, async ({ params }) => {
    await delay(200);
    return automations.delete(params.id)
      ? new HttpResponse(null, { status: 204 })
      : refuseUnknown();
  }),
];
