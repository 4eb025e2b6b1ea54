/*
 * Lets tests change what the backend answers, in two ways: an interceptor that stands around the
 * usual answers, and routes that set it up. Both share the planned answers and one set of changed
 * capabilities, which lives as long as the result of one openControl call. Played runs take
 * another way: they go straight into the store, from where the usual routes can read them.
 */
import { z } from "zod";
import { CONTROL_BASE, planAnswers } from "../../server-kit/src/control/plan-answers.ts";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import type { ApiAnswer, Route } from "../../server-kit/src/http/route.ts";
import type { Interceptor } from "../../server-kit/src/http/serve-api.ts";
import { isRecord } from "../../server-kit/src/json/is-record.ts";
import { API_PREFIX } from "./context.ts";
import type { Store } from "./store/open-store.ts";
import { toRunAnswer } from "./to-answer.ts";

/**
 * A missing field and an explicit null both end up as null.
 */
const text = z.string().nullable().default(null);
/**
 * The defaults for id and creation time are functions, so each played run gets fresh ones.
 */
const PlayedRun = z.object({
  id: z.string().default(() => crypto.randomUUID()),
  automation_id: z.string(),
  status: z.enum(["PENDING", "RUNNING", "COMPLETED", "FAILED", "CANCELLED", "SKIPPED"]),
  conversation_id: text,
  bash_command_id: text,
  sandbox_id: text,
  current_phase: z.string().nullish(),
  error_detail: text,
  status_detail: z.record(z.string(), z.unknown()).optional(),
  cost: z.number().nullable().default(null),
  created_at: z.string().default(() => new Date().toISOString()),
  started_at: text,
  completed_at: text,
  run_metadata: z.object({ finish_tool_response: z.unknown() }).optional(),
});

/** Lets a test play states and faults that a healthy backend does not show. */
export function openControl() {
  const answers = planAnswers(API_PREFIX);
  let capabilities: Record<string, unknown> = {};

  const intercept: Interceptor = (request, answer) =>
    answers.intercept(request, async (): Promise<ApiAnswer> => {
      const usual = await answer();
      const isAboutThem = request.path === `${API_PREFIX}/v1/capabilities` && "json" in usual;
      // Refusals and other answers without a JSON object pass through untouched.
      if (!isAboutThem || !isRecord(usual.json)) return usual;
      // The changes win over the usual fields, but at the top level only: a changed "triggers"
      // replaces the whole object.
      return { ...usual, json: { ...usual.json, ...capabilities } };
    });

  const routes = (store: Store): Route[] => [
    ...answers.routes,
    jsonRoute("PATCH", `${CONTROL_BASE}/capabilities`, async (request) => {
      const changes = await readBody(request, z.record(z.string(), z.unknown()));
      // Adds to earlier changes, so a second PATCH keeps the keys that it doesn't name.
      capabilities = { ...capabilities, ...changes };
    }),
    jsonRoute("POST", `${CONTROL_BASE}/runs`, async (request) => {
      const played = await readBody(request, PlayedRun);
      const run = {
        id: played.id,
        automationId: played.automation_id,
        status: played.status,
        conversationId: played.conversation_id,
        commandId: played.bash_command_id,
        sandboxId: played.sandbox_id,
        error: played.error_detail,
        cost: played.cost,
        createdAt: played.created_at,
        startedAt: played.started_at,
        completedAt: played.completed_at,
        timeoutAt: null,
        hasEvent: false,
        details: {
          startedBy: "manual" as const,
          phase: played.current_phase,
          statusDetail: played.status_detail,
          finishResponse: played.run_metadata?.finish_tool_response,
        },
      };
      // The run is stored without a call to the engine, so nothing here carries it out.
      store.runs.put(run);
      return toRunAnswer(run);
    }),
  ];

  return { intercept, routes };
}
