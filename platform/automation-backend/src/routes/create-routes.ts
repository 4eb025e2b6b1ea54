/*
 * Makes automations from a task or from a script, and checks the trigger of one that isn't saved
 * yet. Both ways of making one read the request, build the automation for the caller and end in
 * the shared `add`, which saves it and has the schedules look again. The validating route saves
 * nothing.
 */
import { z } from "zod";
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { buildPromptAutomation, buildScriptAutomation } from "../build-automation.ts";
import { API_PREFIX, type Context } from "../context.ts";
import { readChecked } from "../read-checked.ts";
import { PromptRequest, ScriptRequest } from "../requests.ts";
import type { Automation } from "../store/automation.ts";
import { toAutomationAnswer } from "../to-answer.ts";
import { checkTrigger } from "../validate-draft.ts";
import { findBundle } from "./bundle-routes.ts";
import { refuseLostFactory } from "./factory-routes.ts";

/**
 * A draft that is missing or no object becomes one without a trigger. The answer then comes from
 * checkTrigger as a list of errors, and the request itself isn't refused.
 */
const ValidationRequest = z.object({
  draft: z.looseObject({ trigger: z.unknown() }).catch({ trigger: undefined }),
});

export function createRoutes(context: Context): DescribedRoute[] {
  // The factory is checked before the save, so a refused automation leaves nothing behind. The
  // schedules look only after it, when the new automation is in the store.
  function add(automation: Automation) {
    refuseLostFactory(context, automation.factory_id);
    context.store.automations.save(automation);
    context.schedules.look();
    return { status: 201, json: toAutomationAnswer(automation) };
  }
  return [
    {
      method: "POST",
      path: `${API_PREFIX}/v1/preset/:kind`,
      summary:
        'Makes an automation that gives an agent a task; the kind is "prompt", or "plugin" for one with plugins.',
      accepts: PromptRequest,
      async handle(request) {
        const { kind } = request.params;
        // The path takes any word as the kind, so it is narrowed here, before the body is read, to
        // the two that buildPromptAutomation is given.
        if (kind !== "prompt" && kind !== "plugin") throw new ApiError(404, "Unknown preset kind");
        const wanted = await readChecked(request, PromptRequest);
        return add(buildPromptAutomation(wanted, kind, context.callerOf(request)));
      },
    },
    {
      method: "POST",
      path: `${API_PREFIX}/v1`,
      summary: "Makes an automation that runs a script, whose bundle has been uploaded before.",
      accepts: ScriptRequest,
      async handle(request) {
        const wanted = await readChecked(request, ScriptRequest);
        // Checked before the building, so that no automation is saved with a path that leads to no
        // bundle.
        findBundle(context, wanted.tarball_path);
        return add(buildScriptAutomation(wanted, context.callerOf(request)));
      },
    },
    {
      method: "POST",
      path: `${API_PREFIX}/v1/validate`,
      summary: "Tells what is wrong with the trigger of an automation that is being set up.",
      accepts: ValidationRequest,
      async handle(request) {
        const { draft } = await readChecked(request, ValidationRequest);
        const errors = checkTrigger(context, draft.trigger);
        // Problems with the trigger are the answer here and no failure, so they go out with the
        // usual status and valid: false.
        return { json: { valid: errors.length === 0, errors } };
      },
    },
  ];
}
