/*
 * Answers three requests that reach beyond a single automation: a filtered page of them, the
 * counts of their tags, and the cancelling of a run. The lists are read straight from the store,
 * while a cancel goes through the engine and then reads the run again for its answer.
 */
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { API_PREFIX, pageOf, type Context } from "../context.ts";
import { toAutomationAnswer, toRunAnswer } from "../to-answer.ts";

export const listRoutes = ({ store, engine, callerOf }: Context): DescribedRoute[] => [
  {
    method: "GET",
    path: `${API_PREFIX}/v1`,
    summary: "The automations, the newest first.",
    handle(request) {
      // Three states come out of this: an absent `in_factory` becomes null, "true" becomes true,
      // and any other text, such as "1", becomes false.
      const inFactory = request.query.get("in_factory");
      const kind = request.query.get("run_as");
      const user = callerOf(request);
      const { automations, total } = store.automations.page(...pageOf(request), {
        tag: request.query.get("tag"),
        factoryId: request.query.get("factory_id"),
        inFactory: inFactory === null ? null : inFactory === "true",
        runAs: kind && user ? { kind, user } : null,
      });
      return { json: { automations: automations.map(toAutomationAnswer), total } };
    },
  },
  {
    method: "GET",
    path: `${API_PREFIX}/v1/tags`,
    summary: "The tags of the automations, with how many carry each.",
    handle: () => ({ json: { tags: store.automations.tags() } }),
  },
  {
    method: "POST",
    path: `${API_PREFIX}/v1/runs/:id/cancel`,
    summary: "Cancels a run that has not ended.",
    async handle({ params: { id = "" } }) {
      // The first look keeps an unknown id from the engine. The second, after the wait, gives the
      // answer the status that the cancel has left.
      const isCancelled = store.runs.find(id) !== null && (await engine.cancel(id));
      const run = store.runs.find(id);
      if (!run) throw new ApiError(404, "Run not found");
      if (!isCancelled) throw new ApiError(409, "The run has ended already.");
      return { json: toRunAnswer(run) };
    },
  },
];
