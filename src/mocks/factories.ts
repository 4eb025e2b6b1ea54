/*
 * Keeps factories as a map from id to name and works out their automation counts afresh for each
 * answer. The counts come from the caller's map of automations, which is read in place, so changes
 * to it show in the next answer. The names belong to one call of `createFactoryHandlers`; a second
 * call starts again from the single initial factory.
 */
import { http, HttpResponse } from "msw";
import type { Automation, AutomationFactory } from "#/types/automation.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import { readPage } from "./read-page.ts";
import { refuse } from "./refuse.ts";

const PATH = "*/api/automation/v1/factories";
type Params = { id: string };
type Body = Pick<AutomationFactory, "name">;

const refuseUnknown = () => refuse(404, "Factory not found");

/** Groups of the given automations. */
export function createFactoryHandlers(automations: ReadonlyMap<string, Automation>) {
  const names = new Map([["f1000000-0000-0000-0000-000000000001", "Code reviews"]]);
  // Does not check the id: an unknown one gets an empty name.
  const describe = (id: string): AutomationFactory => ({
    id,
    name: names.get(id) ?? "",
    automation_count: [...automations.values()].filter(({ factory_id }) => factory_id === id)
      .length,
  });
  return [
    http.get(PATH, ({ request }) => {
      // A Map keeps insertion order, so reversing puts the newest first. Renaming does not move an
      // entry.
      const factories = [...names.keys()].toReversed().map(describe);
      return HttpResponse.json({
        factories: readPage(factories, request),
        total: factories.length,
      });
    }),
    http.post<never, Body>(PATH, async ({ request }) => {
      const { name } = await request.json();
      const id = randomUUID();
      names.set(id, name);
      return HttpResponse.json(describe(id), { status: 201 });
    }),
    http.get<Params>(`${PATH}/:id`, ({ params: { id } }) =>
      names.has(id) ? HttpResponse.json(describe(id)) : refuseUnknown(),
    ),
    http.patch<Params, Body>(`${PATH}/:id`, async ({ params: { id }, request }) => {
      const { name } = await request.json();
      // Without this check `set` would create a factory under the unknown id.
      if (!names.has(id)) return refuseUnknown();
      names.set(id, name);
      return HttpResponse.json(describe(id));
    }),
    http.delete<Params>(`${PATH}/:id`, ({ params: { id } }) => {
      // Runs before the id is looked up, so an unknown id that automations still carry gets 409,
      // not 404.
      if (describe(id).automation_count) return refuse(409, "The factory still has automations.");
      // `delete` reports whether the id was there, which decides between 204 and 404.
      return names.delete(id) ? new HttpResponse(null, { status: 204 }) : refuseUnknown();
    }),
  ];
}
