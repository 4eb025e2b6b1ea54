/*
 * Mocks the REST routes for automation drafts on top of one in-memory map. A request reads or
 * changes a stored record, and the creating, patching and dispatching routes pass it through the
 * same validation, whose outcome is kept on the record itself. A dispatch succeeds only when that
 * outcome holds no errors, and then leaves the id of the new run on the draft. The list converts
 * records to another spelling of the fields, while the other routes send them as stored.
 */
import { delay, http, HttpResponse } from "msw";
import type { AutomationDraft, DraftValidationError } from "#/types/automation.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import { createPendingRun } from "./automation-fixtures.ts";
import { readPage } from "./read-page.ts";
import { refuse } from "./refuse.ts";
import { validateDraftBody } from "./validate-automation.ts";

/** The list names the fields as the page does, the answers for one draft write them as here. */
type StoredDraft = {
  id: string;
  endpoint: string;
  name: string | null;
  draft: Record<string, unknown>;
  /**
   * Null stands for no errors; an empty array is not stored here.
   */
  validation_errors: DraftValidationError[] | null;
  dispatchable: boolean;
  source_automation_id: string | null;
  materialized_automation_id: null;
  last_test_run_id: string | null;
  created_at: string;
  updated_at: string;
};

/**
 * Keyed by draft id and held in memory, so it starts empty with each load of the module. Patching
 * and dispatching change the records in place, with no second write to the map.
 */
const drafts = new Map<string, StoredDraft>();

const toDraftListItem = (
  draft: StoredDraft,
): Omit<AutomationDraft, "endpoint"> & { endpoint: string } => ({
  id: draft.id,
  endpoint: draft.endpoint,
  name: draft.name,
  draft: draft.draft,
  validationErrors: draft.validation_errors,
  dispatchable: draft.dispatchable,
  sourceAutomationId: draft.source_automation_id,
  materializedAutomationId: draft.materialized_automation_id,
  lastTestRunId: draft.last_test_run_id,
  createdAt: draft.created_at,
  updatedAt: draft.updated_at,
});

/**
 * Gives the two fields that depend on endpoint and draft, ready to be merged into a record. Null
 * instead of an empty array matters: dispatch tests the errors for truthiness, and an empty array
 * would count as a refusal.
 */
function validate({ endpoint, draft }: Pick<StoredDraft, "endpoint" | "draft">) {
  const errors = validateDraftBody(endpoint, draft);
  const isValid = errors.length === 0;
  return { validation_errors: isValid ? null : errors, dispatchable: isValid };
}

const PATH = "*/api/automation/v1/drafts";
type Params = { id: string };
type DraftRequest = Partial<
  Pick<StoredDraft, "endpoint" | "name" | "draft" | "source_automation_id">
>;

const refuseUnknown = () => refuse(404, "Automation draft not found");

export const automationDraftHandlers = [
  http.post<never, DraftRequest>(PATH, async ({ request }) => {
    await delay(200);
    const body = await request.json();
    // Defaults fill in only for missing fields; a null that was sent is kept.
    const { endpoint = "/v1/preset/prompt", draft = {} } = body;
    const now = new Date().toISOString();
    const stored: StoredDraft = {
      id: randomUUID(),
      endpoint,
      name: body.name || null,
      draft,
      ...validate({ endpoint, draft }),
      source_automation_id: body.source_automation_id ?? null,
      materialized_automation_id: null,
      last_test_run_id: null,
      created_at: now,
      updated_at: now,
    };
    drafts.set(stored.id, stored);
    return HttpResponse.json(stored, { status: 201 });
  }),
  http.get(PATH, async ({ request }) => {
    await delay(200);
    // ISO times in UTC sort correctly as plain text, and swapping the operands puts the latest
    // change first.
    const newestFirst = [...drafts.values()].toSorted((one, other) =>
      other.updated_at.localeCompare(one.updated_at),
    );
    // The total counts the whole map, not the page, so a client can tell whether more remain.
    return HttpResponse.json({
      drafts: readPage(newestFirst, request).map(toDraftListItem),
      total: drafts.size,
    });
  }),
  http.get<Params>(`${PATH}/:id`, async ({ params }) => {
    await delay(200);
    const draft = drafts.get(params.id);
    return draft ? HttpResponse.json(draft) : refuseUnknown();
  }),
  http.patch<Params, DraftRequest>(`${PATH}/:id`, async ({ params, request }) => {
    await delay(200);
    const { endpoint, draft, name } = await request.json();
    const stored = drafts.get(params.id);
    if (!stored) return refuseUnknown();
    // A missing field leaves the stored value alone. A draft that is sent replaces the old one as
    // a whole, and an empty name is stored as null.
    if (endpoint !== undefined) stored.endpoint = endpoint;
    if (draft !== undefined) stored.draft = draft;
    if (name !== undefined) stored.name = name || null;
    // Must follow the assignments above, since it validates the new endpoint and draft.
    Object.assign(stored, validate(stored), { updated_at: new Date().toISOString() });
    return HttpResponse.json(stored);
  }),
  http.delete<Params>(`${PATH}/:id`, async ({ params }) => {
    await delay(200);
    return drafts.delete(params.id) ? new HttpResponse(null, { status: 204 }) : refuseUnknown();
  }),
  http.post<Params>(`${PATH}/:id/dispatch`, async ({ params }) => {
    await delay(200);
    const stored = drafts.get(params.id);
    if (!stored) return refuseUnknown();
    // A failure returns before a run is made, so the draft keeps its earlier last test run.
    Object.assign(stored, validate(stored));
    if (stored.validation_errors) {
      const detail = { message: "Draft is not dispatchable", errors: stored.validation_errors };
      return HttpResponse.json({ detail }, { status: 422 });
    }
    // The run gets a random conversation id and is not stored; the draft remembers only the run's
    // id.
    const run = createPendingRun(randomUUID());
    stored.last_test_run_id = run.id;
    stored.updated_at = new Date().toISOString();
    return HttpResponse.json(run, { status: 201 });
  }),
];
