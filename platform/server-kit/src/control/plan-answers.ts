import { setTimeout as sleep } from "node:timers/promises";
import { z } from "zod";
import { maskSecrets } from "../secrets/mask-secrets.ts";
import { jsonRoute } from "../http/json-route.ts";
import { readBody } from "../http/read-body.ts";
import { ApiError, type Route } from "../http/route.ts";
import { DroppedConnection, type Interceptor } from "../http/serve-api.ts";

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

/** Below it stand the routes for tests. */
export const CONTROL_BASE = "/__stand-in";
const MAX_KEPT_REQUESTS = 1000;

/** Lets a test plan what the next requests get, and read those that came. `base` begins all paths. */
export function planAnswers(base = "") {
  const planned: z.infer<typeof PlannedAnswer>[] = [];
  const received: Record<string, unknown>[] = [];

  const routes: Route[] = [
    jsonRoute("POST", `${CONTROL_BASE}/answers`, async (request) => {
      planned.push(await readBody(request, PlannedAnswer));
    }),
    jsonRoute("DELETE", `${CONTROL_BASE}/answers`, () => {
      planned.length = 0;
    }),
    jsonRoute("GET", `${CONTROL_BASE}/requests`, () => ({ requests: received })),
  ];

  /** Notes a request down, and answers it as a test has planned or as its route does. */
  const intercept: Interceptor = async (request, answer) => {
    const { method, path, query, headers } = request;
    if (path.startsWith(CONTROL_BASE)) {
      // Any page could else reach these through the browser of who runs the test.
      if (headers.origin !== undefined) throw new ApiError(403, "Not for browsers.");
      return answer();
    }
    const note: Record<string, unknown> = {
      method,
      path,
      query: Object.fromEntries(query),
      headers: maskSecrets({ ...headers }),
      body: null,
    };
    received.push(note);
    if (received.length > MAX_KEPT_REQUESTS) received.shift();

    const plan = planned.find(
      (candidate) => candidate.method === method && fits(base + candidate.path, path),
    );
    try {
      if (!plan) return await answer();
    } finally {
      // Not before: a route may need the body as it came.
      if (headers["content-type"]?.includes("json")) {
        note.body = maskSecrets(await request.json().catch(() => null));
      }
    }
    plan.times -= 1;
    if (plan.times <= 0) planned.splice(planned.indexOf(plan), 1);
    await sleep(plan.delay_ms);
    if (plan.status === 0) throw new DroppedConnection();
    return { status: plan.status, json: plan.body ?? null };
  };

  return { routes, intercept };
}

function fits(pattern: string, path: string): boolean {
  const parts = pattern.split("*").map((part) => part.replace(/[.*+?^${}()|[\]\\]/g, "\\$&"));
  return new RegExp(`^${parts.join(".*")}$`).test(path);
}
