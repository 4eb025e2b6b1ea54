import { setTimeout as sleep } from "node:timers/promises";
import { z } from "zod";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";
import { DroppedConnection, type Interceptor } from "../../server-kit/src/http/serve-api.ts";
import { mergePatch } from "../../server-kit/src/json/merge-patch.ts";
import { maskSecrets } from "../../server-kit/src/secrets/mask-secrets.ts";
import { firstState, type CloudState } from "./cloud-state.ts";
import type { DeviceFlow } from "./device-flow.ts";
import { StartPlan } from "./start-conversation.ts";

const PlannedAnswer = z.object({
  method: z.string(),
  /** "*" stands for any text. */
  path: z.string(),
  /** 0 cuts the connection. */
  status: z.number(),
  body: z.unknown().optional(),
  delay_ms: z.number().default(0),
  times: z.number().default(1),
});
const DeviceDecision = z.object({
  user_code: z.string(),
  decision: z.enum(["approve", "deny", "expire"]),
});

const BASE = "/__stand-in";
const MAX_KEPT_REQUESTS = 1000;

/** Lets a test play states and faults that a healthy cloud does not show. */
export function openControl(state: CloudState, deviceFlow: DeviceFlow) {
  const planned: z.infer<typeof PlannedAnswer>[] = [];
  const received: Record<string, unknown>[] = [];
  let startPlan = StartPlan.parse({});

  const routes: Route[] = [
    jsonRoute("POST", `${BASE}/answers`, async (request) => {
      planned.push(await readBody(request, PlannedAnswer));
    }),
    jsonRoute("DELETE", `${BASE}/answers`, () => {
      planned.length = 0;
    }),
    jsonRoute("GET", `${BASE}/requests`, () => ({ requests: received })),
    jsonRoute("PATCH", `${BASE}/state`, async (request) => {
      // What is removed goes back to what it was at first.
      const changed = mergePatch(state, await request.json());
      Object.assign(state, { capabilities: undefined }, firstState(), changed);
    }),
    jsonRoute("POST", `${BASE}/device`, async (request) => {
      const { user_code, decision } = await readBody(request, DeviceDecision);
      if (!deviceFlow.decide(user_code, decision)) {
        throw new ApiError(404, "No sign-in waits for this code.");
      }
    }),
    jsonRoute("POST", `${BASE}/start-tasks`, async (request) => {
      startPlan = await readBody(request, StartPlan);
    }),
  ];

  /** Notes a request down, and answers it as a test has planned or as its route does. */
  const intercept: Interceptor = async (request, answer) => {
    const { method, path, query, headers } = request;
    if (path.startsWith(BASE)) {
      // Any page could else reach these through the browser of who runs the test.
      if (headers.origin !== undefined) throw new ApiError(403, "Not for browsers.");
      return answer();
    }
    const isJson = headers["content-type"]?.includes("json");
    received.push({
      method,
      path,
      query: Object.fromEntries(query),
      headers: maskSecrets({ ...headers }),
      body: isJson ? maskSecrets(await request.json()) : null,
    });
    if (received.length > MAX_KEPT_REQUESTS) received.shift();

    const plan = planned.find(
      (candidate) => candidate.method === method && fits(candidate.path, path),
    );
    if (!plan) return answer();
    plan.times -= 1;
    if (plan.times <= 0) planned.splice(planned.indexOf(plan), 1);
    await sleep(plan.delay_ms);
    if (plan.status === 0) throw new DroppedConnection();
    return { status: plan.status, json: plan.body ?? null };
  };

  return { routes, intercept, startPlan: () => startPlan };
}

function fits(pattern: string, path: string): boolean {
  const parts = pattern.split("*").map((part) => part.replace(/[.*+?^${}()|[\]\\]/g, "\\$&"));
  return new RegExp(`^${parts.join(".*")}$`).test(path);
}
