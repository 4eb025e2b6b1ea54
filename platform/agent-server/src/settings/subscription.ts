/*
 * Plays a ChatGPT sign-in through a few HTTP routes, without contacting anyone. The routes share
 * one variable, `played`: `play` sets it, polling and logging out change its `connected`, and the
 * status is worked out from it on each request. While it is null, the status says not connected,
 * the models are the schema's defaults, and starting or polling a sign-in ends in a 501.
 */
import type { SubscriptionChallenge, SubscriptionStatus } from "@velquin/agent-server-client";
import { z } from "zod";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { readBody } from "../../../server-kit/src/http/read-body.ts";
import { ApiError, type Route } from "../../../server-kit/src/http/route.ts";

/** A subscription as a test wants it: nobody can really sign in here. */
export const PlayedSubscription = z.object({
  connected: z.boolean().default(false),
  account_email: z.string().nullable().default(null),
  /** So many polls find the sign-in unfinished before one finds it done. */
  pending_polls: z.number().int().default(0),
  /** Whether the polls fail. */
  failing: z.boolean().default(false),
  models: z.array(z.string()).default(["gpt-5.2", "gpt-5.3-codex"]),
});
/**
 * With the defaults filled in, so the code below reads the fields without fallbacks of its own.
 */
type PlayedSubscription = z.infer<typeof PlayedSubscription>;

const BASE = "/api/llm/subscription/openai";

const CHALLENGE: SubscriptionChallenge = {
  device_code: "played-sign-in",
  user_code: "PLAY-0000",
  verification_uri: "https://sign-in.example/device",
  interval: 1,
  expires_in: 900,
};

export type Subscription = ReturnType<typeof openSubscription>;

/** The user's ChatGPT subscription, which can pay for models in place of an API key. */
export function openSubscription() {
  // The very object that `play` was given: polls and logout write to it.
  let played: PlayedSubscription | null = null;

  // The account's address appears only while connected, not during the polls or after a logout.
  const status = (): SubscriptionStatus => ({
    connected: played?.connected ?? false,
    account_email: played?.connected ? played.account_email : null,
    expires_at: null,
  });
  function signIn(): PlayedSubscription {
    if (played) return played;
    throw new ApiError(501, "This agent server can't sign in to ChatGPT. Use an API key instead.");
  }

  const routes: Route[] = [
    jsonRoute("GET", `${BASE}/status`, status),
    jsonRoute("GET", `${BASE}/models`, () => ({
      vendor: "openai",
      models: (played ?? PlayedSubscription.parse({})).models,
    })),
    jsonRoute("POST", `${BASE}/device/start`, () => {
      // Called for its refusal; the result isn't needed.
      signIn();
      return CHALLENGE;
    }),
    jsonRoute("POST", `${BASE}/device/poll`, async (request) => {
      const { device_code } = await readBody(request, z.object({ device_code: z.string() }));
      // Looked up after the body has arrived, so that it is the subscription played at that
      // moment.
      const current = signIn();
      if (current.failing || device_code !== CHALLENGE.device_code) {
        throw new ApiError(400, "The sign-in has failed. Begin it again.");
      }
      // Compared before it is lowered: with `pending_polls` 2, two polls answer unconnected (at 2
      // and 1) and the third, at 0, connects.
      current.connected = current.pending_polls <= 0;
      current.pending_polls -= 1;
      return status();
    }),
    jsonRoute("POST", `${BASE}/logout`, () => {
      if (played) played.connected = false;
      return status();
    }),
  ];

  return {
    routes,
    isConnected: () => status().connected,
    /** Null ends the play. */
    play(subscription: PlayedSubscription | null): void {
      played = subscription;
    },
  };
}
