/*
 * Keeps a played state, a list of faults and a log of requests in one closure, and hands out the
 * hooks through which a server uses them. An intercepted request outside the control addresses is
 * logged first, then meets a matching fault, then an answer made from the state alone; only if
 * none applies does the real handler run, and the state is laid over its JSON. Event streams share
 * the same faults through `admit`, and `postMessage` follows the played echo setting.
 */
import { setTimeout as sleep } from "node:timers/promises";
import type { StreamFrame } from "@velquin/agent-server-client";
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import {
  ApiError,
  type ApiAnswer,
  type ApiRequest,
  type Route,
} from "../../../server-kit/src/http/route.ts";
import { DroppedConnection, type Interceptor } from "../../../server-kit/src/http/serve-api.ts";
import { maskSecrets } from "../../../server-kit/src/secrets/mask-secrets.ts";
import type { ConversationStore } from "../conversations/conversation-store.ts";
import { findConversation } from "../conversations/find-conversation.ts";
import { type PostMessage, postMessage } from "../conversations/post-message.ts";
import { PlayedSubscription, type Subscription } from "../settings/subscription.ts";
import { answerByItself, layOverAnswer, Overlay } from "./lay-over-answer.ts";

const State = Overlay.extend({
  echo: z.enum(["late", "never", "twice"]).nullish(),
  subscription: PlayedSubscription.nullish(),
});
const Faults = z.object({
  faults: z.array(
    z.object({
      method: z.string(),
      /** A "*" at the end stands for whatever follows. */
      path: z.string(),
      status: z.number().int().optional(),
      body: z.unknown().optional(),
      delay_ms: z.number().default(0),
      drop: z.boolean().default(false),
      times: z.number().default(Infinity),
    }),
  ),
});
const Frames = z.object({
  frames: z.array(z.looseObject({ type: z.string() })),
  close: z.boolean().default(false),
});

const BASE = "/api/stand-in";
const MAX_KEPT_REQUESTS = 1000;
const LATE_MS = 150_000;

/** Lets a test play states and faults that a healthy server does not show. */
export function openControl(store: ConversationStore, subscription: Subscription) {
  let state: z.infer<typeof State> = {};
  let faults: z.infer<typeof Faults>["faults"] = [];
  const requests: Record<string, unknown>[] = [];

  /** Carries out the fault that is set for an address, and gives the answer that it has instead. */
  async function playFault(method: string, path: string): Promise<ApiAnswer | null> {
    const fault = faults.find(
      (candidate) =>
        candidate.method === method &&
        (candidate.path.endsWith("*")
          ? path.startsWith(candidate.path.slice(0, -1))
          : path === candidate.path),
    );
    if (!fault) return null;
    // Counted before the wait, so that a request arriving during the delay cannot use the same
    // turn. From 1 it falls to 0 and the fault goes; Infinity less 1 is still Infinity, so a fault
    // without `times` stays until the list is replaced.
    fault.times -= 1;
    if (fault.times <= 0) faults = faults.filter((other) => other !== fault);
    await sleep(fault.delay_ms);
    if (fault.drop) throw new DroppedConnection();
    // A fault that only delays lets the usual answer follow. A body alone comes with status 200, a
    // status alone with a JSON null.
    if (fault.status === undefined && fault.body === undefined) return null;
    return { status: fault.status ?? 200, json: fault.body ?? null };
  }

  async function noteDown(request: ApiRequest): Promise<void> {
    const { method, path, query, headers } = request;
    const body = headers["content-type"]?.includes("json") ? await request.json() : null;
    requests.push({
      method,
      path,
      query: Object.fromEntries(query),
      headers: maskSecrets({ ...headers }),
      body: maskSecrets(body),
    });
    // One entry is added per call, so dropping one is enough to keep the limit: the 1001st pushes
    // out the oldest.
    if (requests.length > MAX_KEPT_REQUESTS) requests.shift();
  }

  const intercept: Interceptor = async (request, answer) => {
    if (request.path.startsWith(BASE)) return answer();
    await noteDown(request);
    const fault = await playFault(request.method, request.path);
    if (fault) return fault;
    const own = answerByItself(request.path, state);
    if (own) return { json: own };
    const usual = await answer();
    if (!("json" in usual)) return usual;
    return { ...usual, json: layOverAnswer(request.path, usual.json, state) };
  };

  const echo: PostMessage = async (conversation, message) => {
    if (state.echo === "never") return;
    if (state.echo === "late") {
      // The caller is not kept waiting, and `unref` lets the process end while the timer still
      // runs.
      setTimeout(() => void postMessage(conversation, message), LATE_MS).unref();
      return;
    }
    // The first copy never asks for a run; only the second carries the caller's own `run`.
    if (state.echo === "twice") await postMessage(conversation, { ...message, run: false });
    await postMessage(conversation, message);
  };

  const routes: Route[] = [
    jsonRoute("PUT", `${BASE}/state`, async (request) => {
      const { subscription: played, ...changes } = await readBody(request, State);
      // Merges the top level only. Leaving out `echo` keeps the earlier one, while null ends it,
      // since null equals none of the three modes.
      state = { ...state, ...changes };
      if (played !== undefined) subscription.play(played);
      return { success: true };
    }),
    jsonRoute("PUT", `${BASE}/faults`, async (request) => {
      // Replaces the whole list, so an empty one clears the faults.
      ({ faults } = await readBody(request, Faults));
      return { success: true };
    }),
    jsonRoute("GET", `${BASE}/requests`, () => ({ requests })),
    jsonRoute("POST", `${BASE}/conversations/:id/frames`, async (request) => {
      const { frames, close } = await readBody(request, Frames);
      const { feed } = await findConversation(store, request).open();
      for (const frame of frames as StreamFrame[]) {
        // A durable frame without a number is appended as a new event. One that brings its own
        // number is passed to `show`, as transient frames are.
        if (frame.type === "durable" && frame.seq === undefined) feed.append(frame.event);
        else feed.show(frame);
      }
      if (close) feed.dismiss();
      return { success: true };
    }),
  ];

  return {
    routes,
    intercept,
    postMessage: echo,
    /** Plays the faults that are set for the event streams. */
    async admit(path: string): Promise<void> {
      // A stream is matched as a GET. A fault that only delays gives null here, so the stream is
      // let in after the wait.
      const fault = await playFault("GET", path);
      if (fault) throw new ApiError(fault.status ?? 503, "This fault was set by a test.");
    },
  };
}
