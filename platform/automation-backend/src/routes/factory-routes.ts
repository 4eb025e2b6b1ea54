/*
 * Manages the groups that automations can belong to, and checks for other routes that a group
 * exists. The routes for one factory go through `find`, which turns an unknown id into a 404
 * before anything is written. Membership isn't changed here: an automation carries its own
 * `factory_id`.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { ApiError, type ApiRequest } from "../../../server-kit/src/http/route.ts";
import { API_PREFIX, pageOf, type Context } from "../context.ts";
import { readChecked, refuse } from "../read-checked.ts";
import { checkFactory } from "../validate-draft.ts";
import type { Factory } from "../store/keep-factories.ts";

/**
 * Trimmed first, so blanks alone are refused and blanks at the ends don't count towards the 200.
 */
const FactoryRequest = z.object({ name: z.string().trim().min(1).max(200) });

const PATH = `${API_PREFIX}/v1/factories`;

export function factoryRoutes({ store: { factories } }: Context): DescribedRoute[] {
  function find({ params: { id = "" } }: ApiRequest): Factory {
    const factory = factories.find(id);
    if (!factory) throw new ApiError(404, "Factory not found");
    return factory;
  }
  return [
    {
      method: "GET",
      path: PATH,
      summary: "The factories, which are groups of automations, the newest first.",
      handle: (request) => ({ json: factories.page(...pageOf(request)) }),
    },
    {
      method: "POST",
      path: PATH,
      summary: "Makes a factory. An automation joins it with its `factory_id`.",
      accepts: FactoryRequest,
      async handle(request) {
        const { name } = await readChecked(request, FactoryRequest);
        const id = randomUUID();
        factories.add(id, name);
        // Read back from the store, so that the answer also has the fields that weren't sent, such
        // as automation_count.
        return { status: 201, json: factories.find(id) };
      },
    },
    {
      method: "GET",
      path: `${PATH}/:id`,
      summary: "A factory.",
      handle: (request) => ({ json: find(request) }),
    },
    {
      method: "PATCH",
      path: `${PATH}/:id`,
      summary: "Renames a factory.",
      accepts: FactoryRequest,
      async handle(request) {
        const { name } = await readChecked(request, FactoryRequest);
        // Looked up before the renaming for the sake of the 404; the answer then needs a second
        // lookup to show the new name.
        const { id } = find(request);
        factories.rename(id, name);
        return { json: factories.find(id) };
      },
    },
    {
      method: "DELETE",
      path: `${PATH}/:id`,
      summary: "Deletes a factory that has no automations any more.",
      handle(request) {
        const { id, automation_count: count } = find(request);
        // Deleting is refused while automations still point here, since their factory_id would
        // lead nowhere. The count is read just before the removal, with no await between them.
        if (count > 0) {
          throw new ApiError(409, "The factory still has automations. Move or delete them first.");
        }
        factories.remove(id);
        return { status: 204 };
      },
    },
  ];
}

/** Refuses an automation that no list would show. */
export function refuseLostFactory(context: Context, id: string | null | undefined): void {
  // The id is passed on even when it is null or undefined, so callers needn't ask first whether a
  // factory was named. Problems are thrown together as one refusal.
  const problems = checkFactory(context, id);
  if (problems.length > 0) throw refuse(problems);
}
