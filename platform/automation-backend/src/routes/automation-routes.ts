/*
 * Serves reading, changing, deleting and running one automation, along with its runs and its
 * archive. Each handler looks the automation up by the id in the path and leaves the work to
 * functions outside the routes. Those that write save a whole new automation object instead of
 * altering the stored one in place.
 */
import { z } from "zod";
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { runNow } from "../begin-run.ts";
import { changeAutomation, ownedBy, switched } from "../build-automation.ts";
import { API_PREFIX, findAutomation, pageOf, type Context } from "../context.ts";
import { findArchive } from "../find-archive.ts";
import { readChecked } from "../read-checked.ts";
import { removeAutomation } from "../remove-automation.ts";
import { ChangeRequest } from "../requests.ts";
import { toAutomationAnswer, toRunAnswer } from "../to-answer.ts";
import { findBundle } from "./bundle-routes.ts";
import { refuseLostFactory } from "./factory-routes.ts";

/**
 * The value of `to` picks the shape: "service" can't come without an account id, and an account id
 * sent along with "self" is dropped.
 */
const RunAsRequest = z.discriminatedUnion("to", [
  z.object({ to: z.literal("self") }),
  z.object({ to: z.literal("service"), service_account_id: z.string().min(1) }),
]);

const PATH = `${API_PREFIX}/v1/:id`;

/** Everything that is done with one automation. They come after the routes with a fixed name there. */
export const automationRoutes = (context: Context): DescribedRoute[] => {
  const { store, schedules } = context;
  return [
    {
      method: "GET",
      path: PATH,
      summary: "An automation.",
      handle: (request) => ({
        json: toAutomationAnswer(findAutomation(context, request.params.id)),
      }),
    },
    {
      method: "PATCH",
      path: PATH,
      summary: "Changes an automation. What is sent replaces a field whole, the others stay.",
      accepts: ChangeRequest,
      async handle(request) {
        const changes = await readChecked(request, ChangeRequest);
        // Looked up only when a bundle is sent. This check and the next one throw before anything
        // is saved, so a refused change leaves the stored automation as it was.
        if (changes.tarball_path !== undefined) findBundle(context, changes.tarball_path);
        refuseLostFactory(context, changes.factory_id);
        // The automation is read after the body has arrived, with no await between here and the
        // save. Reading it earlier would let another request's change slip in between and be
        // overwritten.
        const automation = changeAutomation(findAutomation(context, request.params.id), changes);
        store.automations.save(automation);
        // Comes after the save, so that whatever it reads from the store is the changed
        // automation.
        schedules.look();
        return { json: toAutomationAnswer(automation) };
      },
    },
    {
      method: "DELETE",
      path: PATH,
      summary: "Deletes an automation with its runs. One that is active is cancelled.",
      async handle(request) {
        const { id } = findAutomation(context, request.params.id);
        // Awaited, so the 204 goes out only after the active runs have been cancelled and the
        // automation has been removed.
        await removeAutomation(context, id);
        return { status: 204 };
      },
    },
    {
      method: "POST",
      path: `${PATH}/run-as`,
      summary: "Changes as whom an automation runs, and turns it off.",
      accepts: RunAsRequest,
      async handle(request) {
        const wanted = await readChecked(request, RunAsRequest);
        // The order of the spreads matters: the later ones win over the stored fields. Moved to
        // the top, switched and ownedBy would be undone by the old values.
        const automation = {
          ...findAutomation(context, request.params.id),
          ...switched(false),
          ...ownedBy(
            wanted.to === "self" ? null : wanted.service_account_id,
            context.callerOf(request),
          ),
          updated_at: context.clock.now().toISOString(),
        };
        store.automations.save(automation);
        return { json: toAutomationAnswer(automation) };
      },
    },
    {
      method: "POST",
      path: `${PATH}/dispatch`,
      summary: "Runs an automation now, also one that is turned off.",
      // Nothing here looks at `enabled`, which is why an automation that is off can be run by
      // hand.
      handle: (request) => ({
        status: 201,
        json: toRunAnswer(runNow(context, findAutomation(context, request.params.id))),
      }),
    },
    {
      method: "GET",
      path: `${PATH}/runs`,
      summary: "The runs of an automation, the newest first.",
      handle(request) {
        const { id } = findAutomation(context, request.params.id);
        // The total is summed from these counts and not from the page, so it covers the runs on
        // other pages too: counts of 5, 2 and 1 give 8. The starting 0 is needed, as reduce throws
        // on an empty list without one.
        const counts = store.runs.countsOf(id);
        return {
          json: {
            runs: store.runs.pageOf(id, ...pageOf(request)).map(toRunAnswer),
            total: Object.values(counts).reduce((sum, count) => sum + count, 0),
            status_counts: counts,
          },
        };
      },
    },
    {
      method: "GET",
      path: `${PATH}/tarball`,
      summary: "The bundle of a script automation, or the prompt as an archive.",
      handle(request) {
        const content = findArchive(store, findAutomation(context, request.params.id));
        if (!content) throw new ApiError(404, "The bundle of this automation is missing.");
        return { headers: { "Content-Type": "application/gzip" }, body: content };
      },
    },
  ];
};
