/*
 * Keeps automations that are still being set up, and tries them out. A draft may hold incomplete
 * fields; each change checks it anew and stores the errors beside it. A dispatch checks once more,
 * builds a real automation that is turned off, and starts a run of it. The draft remembers the id
 * of that automation, so the next try changes the same one.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { ApiError, type ApiRequest } from "../../../server-kit/src/http/route.ts";
import { runNow } from "../begin-run.ts";
import { buildPromptAutomation, buildScriptAutomation } from "../build-automation.ts";
import { API_PREFIX, pageOf, type Context } from "../context.ts";
import { readChecked } from "../read-checked.ts";
import { NO_TRIGGER, PromptRequest, ScriptRequest } from "../requests.ts";
import type { Automation } from "../store/automation.ts";
import type { Draft } from "../store/keep-drafts.ts";
import { toRunAnswer } from "../to-answer.ts";
import { checkDraft } from "../validate-draft.ts";
import { findBundle } from "./bundle-routes.ts";

/**
 * The draft's fields are taken as they come, because an incomplete draft has to be kept too. What
 * is wrong with them is found by `check` and stored, not refused.
 */
const DraftChange = z.object({
  endpoint: z.string().optional(),
  draft: z.record(z.string(), z.unknown()).optional(),
  name: z.string().nullish(),
});
const NewDraft = DraftChange.extend({ source_automation_id: z.string().nullish() });
/**
 * The body may be null, for a try without an event of its own; hence the `test?.` further down.
 */
const DraftTest = z.object({ event_payload: z.looseObject({}).optional() }).nullable();

const PATH = `${API_PREFIX}/v1/drafts`;

export function draftRoutes(context: Context): DescribedRoute[] {
  const { store, clock } = context;

  function find({ params }: ApiRequest): Draft {
    const draft = store.drafts.find(params.id ?? "");
    if (!draft) throw new ApiError(404, "Automation draft not found");
    return draft;
  }

  // Only what was sent replaces a field: spreading `false` adds nothing. `draft` is replaced
  // whole, not merged key by key. An empty name is stored as null.
  function withChange(draft: Draft, change: z.infer<typeof DraftChange>): Draft {
    const changed = {
      ...draft,
      ...(change.endpoint !== undefined && { endpoint: change.endpoint }),
      ...(change.draft !== undefined && { draft: change.draft }),
      ...(change.name !== undefined && { name: change.name || null }),
      updated_at: clock.now().toISOString(),
    };
    // The check has to see the changed draft, and its two results come last so that they replace
    // those of the old one.
    return { ...changed, ...check(changed) };
  }

  // Both results come from the same list, so a draft is dispatchable exactly when its
  // validation_errors are null.
  function check({ endpoint, draft }: Draft) {
    const errors = checkDraft(context, endpoint, draft);
    return {
      validation_errors: errors.length > 0 ? errors : null,
      dispatchable: errors.length === 0,
    };
  }

  /** An automation that is off. Trying again changes it, so that its runs tell how the draft came on. */
  function build({ endpoint, draft, materialized_automation_id }: Draft): Automation {
    const request = { ...draft, trigger: draft.trigger ?? NO_TRIGGER };
    // The endpoint picks the schema: "/v1" is a script, one that ends in "/plugin" has plugins,
    // and anything else is a prompt. `parse` throws on fields that don't fit, so a draft should
    // pass `check` before it comes here.
    const fresh =
      endpoint === "/v1"
        ? buildScriptAutomation(ScriptRequest.parse(request), null)
        : buildPromptAutomation(
            PromptRequest.parse(request),
            endpoint.endsWith("/plugin") ? "plugin" : "prompt",
            null,
          );
    if (fresh.tarball_path !== undefined) findBundle(context, fresh.tarball_path);
    // An earlier try may have been deleted since. Then nothing is found, and the fresh id and
    // creation time stay.
    const before = store.automations.find(materialized_automation_id ?? "");
    // The order matters: the old id replaces the fresh one, which makes the save a change of the
    // earlier automation. `enabled` and `state` come last, so a draft that asks for enabled: true
    // is still built turned off.
    return {
      ...fresh,
      ...(before && { id: before.id, created_at: before.created_at }),
      enabled: false,
      state: "DRAFT",
    };
  }

  return [
    {
      method: "POST",
      path: PATH,
      summary: "Keeps an automation that is still being set up.",
      accepts: NewDraft,
      async handle(request) {
        const { source_automation_id, ...change } = await readChecked(request, NewDraft);
        // Goes through withChange like any stored draft, which fills in the empty updated_at and
        // replaces the errors and `dispatchable`. Even a draft created without fields thus starts
        // out with its true errors.
        const empty: Draft = {
          id: randomUUID(),
          endpoint: "/v1/preset/prompt",
          name: null,
          draft: {},
          validation_errors: null,
          dispatchable: false,
          source_automation_id: source_automation_id ?? null,
          materialized_automation_id: null,
          last_test_run_id: null,
          created_at: clock.now().toISOString(),
          updated_at: "",
        };
        const draft = withChange(empty, change);
        store.drafts.save(draft);
        return { status: 201, json: draft };
      },
    },
    {
      method: "GET",
      path: PATH,
      summary: "The drafts, the last changed first.",
      handle(request) {
        const { drafts, total } = store.drafts.page(...pageOf(request));
        return { json: { drafts: drafts.map(toListItem), total } };
      },
    },
    {
      method: "GET",
      path: `${PATH}/:id`,
      summary: "A draft.",
      handle: (request) => ({ json: find(request) }),
    },
    {
      method: "PATCH",
      path: `${PATH}/:id`,
      summary: "Changes a draft.",
      accepts: DraftChange,
      async handle(request) {
        const change = await readChecked(request, DraftChange);
        const draft = withChange(find(request), change);
        store.drafts.save(draft);
        return { json: draft };
      },
    },
    {
      method: "DELETE",
      path: `${PATH}/:id`,
      summary: "Deletes a draft.",
      handle(request) {
        store.drafts.remove(find(request).id);
        return { status: 204 };
      },
    },
    {
      method: "POST",
      path: `${PATH}/:id/dispatch`,
      summary: "Tries a draft out, with an event in place of a real one if it waits for any.",
      accepts: DraftTest,
      async handle(request) {
        const test = await readChecked(request, DraftTest);
        const found = find(request);
        // Checked again although the result is stored: what a draft refers to, such as its
        // factory, may have gone since the last change.
        const draft = { ...found, ...check(found) };
        if (!draft.dispatchable) {
          // Saved before the refusal, so that the draft shows the new errors afterwards too.
          store.drafts.save(draft);
          const message = "Draft is not dispatchable";
          throw new ApiError(422, message, {
            detail: { message, errors: draft.validation_errors },
          });
        }
        const automation = build(draft);
        // The automation, its run and the draft's ids of both belong together. If runNow throws,
        // no automation should stay behind that the draft doesn't know of.
        const run = store.atOnce(() => {
          store.automations.save(automation);
          const begun = runNow(context, automation, test?.event_payload);
          store.drafts.save({
            ...draft,
            materialized_automation_id: automation.id,
            last_test_run_id: begun.id,
            updated_at: clock.now().toISOString(),
          });
          return begun;
        });
        return { status: 201, json: toRunAnswer(run) };
      },
    },
  ];
}

/**
 * The list answers in camelCase, while the routes for a single draft answer the stored names:
 * lastTestRunId here is last_test_run_id there. A new field of Draft shows up in the list only
 * once it is added here.
 */
const toListItem = (draft: Draft) => ({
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
