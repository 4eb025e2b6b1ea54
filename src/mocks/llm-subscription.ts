/*
 * Plays a device sign-in with a single flag as its state. Starting hands out a fixed challenge,
 * polling connects, and logging out disconnects. The status and poll routes share one answer, so
 * both report the flag as it then stands.
 */
import type { SubscriptionChallenge, SubscriptionStatus } from "@velquin/agent-server-client";
import { http, HttpResponse } from "msw";

const PATH = "*/api/llm/subscription/openai";
const USER_CODE = "MOCK-CODE";
const ACTIVATION_PAGE = "https://example.com/activate";

/**
 * Held in memory, so loading the module again signs out.
 */
let isConnected = false;

const answerStatus = () => {
  const account_email = isConnected ? "user@example.com" : null;
  const status: SubscriptionStatus = { connected: isConnected, account_email, expires_at: null };
  return HttpResponse.json(status);
};

export const llmSubscriptionHandlers = [
  http.get(`${PATH}/models`, () =>
    HttpResponse.json({ vendor: "openai", models: ["gpt-5.2", "gpt-5.3-codex"] }),
  ),
  http.get(`${PATH}/status`, answerStatus),
  http.post(`${PATH}/device/start`, () => {
    const challenge: SubscriptionChallenge = {
      device_code: "mock-device-code",
      user_code: USER_CODE,
      verification_uri: ACTIVATION_PAGE,
      verification_uri_complete: `${ACTIVATION_PAGE}?user_code=${USER_CODE}`,
      interval: 1,
      expires_in: 900,
    };
    return HttpResponse.json(challenge);
  }),
  http.post(`${PATH}/device/poll`, () => {
    // The first poll already succeeds, with no pending answer in between. It does not depend on
    // `device/start` having been called.
    isConnected = true;
    return answerStatus();
  }),
  http.post(`${PATH}/logout`, () => {
    isConnected = false;
    return HttpResponse.json({ connected: false });
  }),
];
