/*
 * Adds routes through which a test changes a running provider. One sets the status, guest and
 * closing of a session, and the other changes the plan object that the sign-in routes read at each
 * request. Fields left out of a body change nothing.
 */
import { z } from "zod";
import { CONTROL_BASE } from "../../server-kit/src/control/plan-answers.ts";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import type { Route } from "../../server-kit/src/http/route.ts";
import type { OAuthPlan } from "./oauth-routes.ts";
import { refuse } from "./refuse.ts";
import { type Sessions, STATUSES } from "./sessions.ts";

/**
 * Takes a status with or without its prefix: "SESSION_STATUS_FAILED" and "FAILED" both become
 * FAILED.
 */
const SessionChange = z.object({
  status: z
    .string()
    .transform((status) => status.replace("SESSION_STATUS_", ""))
    .pipe(z.enum(STATUSES))
    .optional(),
  /** Null lets connections through again. */
  close: z.object({ code: z.number(), reason: z.string().default("") }).nullish(),
  guest: z.string().optional(),
});

const OAuthChange = z.object({
  expires_in: z.number().optional(),
  decision: z.enum(["approve", "deny"]).nullish(),
});

/** Lets a test play what a healthy provider does not show. */
export function controlRoutes(sessions: Sessions, plan: OAuthPlan): Route[] {
  return [
    jsonRoute("PATCH", `${CONTROL_BASE}/sessions/:id`, async (request) => {
      const { status, close, guest } = await readBody(request, SessionChange);
      const session = sessions.find(request.params.id ?? "");
      if (!session) throw refuse(404, "There is no such session.");
      if (guest) session.guest = guest;
      // Undefined means the field was left out, while null clears the closing. It is set before
      // open connections are closed, so a client that reconnects at once already meets it.
      if (close !== undefined) session.closing = close;
      if (close) sessions.closeConnections(session, close);
      // Goes past the checks of `pause` and `resume`, and no further step follows by itself: a
      // session set to RESUMING stays so.
      if (status) await sessions.changeStatus(session, status);
    }),
    jsonRoute("PATCH", `${CONTROL_BASE}/oauth`, async (request) => {
      const { expires_in, decision } = await readBody(request, OAuthChange);
      if (expires_in !== undefined) plan.expiresIn = expires_in;
      if (decision !== undefined) plan.decision = decision;
    }),
  ];
}
