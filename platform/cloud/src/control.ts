/*
 * Gives tests HTTP routes that change the cloud while it runs: the shared state, a waiting device
 * sign-in and the plan for starting conversations. The state object is changed in place, so
 * whoever holds it sees the change, whereas the start plan is replaced as a whole.
 */
import { z } from "zod";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { CONTROL_BASE, planAnswers } from "../../server-kit/src/control/plan-answers.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";
import { mergePatch } from "../../server-kit/src/json/merge-patch.ts";
import { firstState, type CloudState } from "./cloud-state.ts";
import type { DeviceFlow } from "./device-flow.ts";
import { StartPlan } from "./start-conversation.ts";

const DeviceDecision = z.object({
  user_code: z.string(),
  decision: z.enum(["approve", "deny", "expire"]),
});

/** Lets a test play states and faults that a healthy cloud does not show. */
export function openControl(state: CloudState, deviceFlow: DeviceFlow) {
  const answers = planAnswers();
  let startPlan = StartPlan.parse({});

  const routes: Route[] = [
    ...answers.routes,
    jsonRoute("PATCH", `${CONTROL_BASE}/state`, async (request) => {
      // What is removed goes back to what it was at first.
      const changed = mergePatch(state, await request.json());
      // Sources apply from left to right, so a top-level key missing from the merged result takes
      // its first value again. Clearing capabilities ahead of that keeps an old value from
      // surviving where neither later source names it.
      Object.assign(state, { capabilities: undefined }, firstState(), changed);
    }),
    jsonRoute("POST", `${CONTROL_BASE}/device`, async (request) => {
      const { user_code, decision } = await readBody(request, DeviceDecision);
      if (!deviceFlow.decide(user_code, decision)) {
        throw new ApiError(404, "No sign-in waits for this code.");
      }
    }),
    jsonRoute("POST", `${CONTROL_BASE}/start-tasks`, async (request) => {
      startPlan = await readBody(request, StartPlan);
    }),
  ];

  // The plan is handed out through a function, since the route above reassigns the variable and a
  // plain value would stay the first one.
  return { routes, intercept: answers.intercept, startPlan: () => startPlan };
}
