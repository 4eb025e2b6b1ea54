/*
 * Reads the state of a ChatGPT subscription from an agent server, and signs in by device code or
 * out. Each call opens a client, sends one request below ENDPOINT and passes the untyped answer
 * through a normalizer, so callers see one shape whatever the fields are called. A sign-in begins
 * with startOpenAIDeviceLogin, whose deviceCode then goes to pollOpenAIDeviceLogin until the
 * status is connected. Nothing is kept between calls: the caller holds the code and does the
 * waiting.
 */
import { AgentServerClient } from "@velquin/agent-server-client";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { isWebAddress } from "#/utils/data/is-web-address.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";

const ENDPOINT = "/api/llm/subscription/openai";

export type SubscriptionStatus = { connected: boolean; accountEmail: string | null };

/** A sign-in that waits for the user to confirm a code on the provider's page. */
export type DeviceChallenge = {
  deviceCode: string;
  userCode: string;
  verificationUri: string;
  /** With the code filled in already. */
  verificationUriComplete: string | null;
  /** How long to wait between two questions whether the user has confirmed. */
  intervalSeconds: number | null;
};

/** Agent servers of different age name the same field differently; the first that fits holds. */
function readFirst<Value>(
  answer: unknown,
  keys: string[],
  fits: (value: unknown) => value is Value,
): Value | null {
  // An answer that is no record counts as one without fields, so the result is null and nothing
  // throws.
  const fields = isRecord(answer) ? answer : {};
  // The order of the keys is their precedence, but a value of the wrong type is passed over: {
  // connected: "yes", authenticated: true } gives true. Because of ?? a found false or 0 is kept
  // and not turned into null.
  return keys.map((key) => fields[key]).find(fits) ?? null;
}

/**
 * TypeScript infers the type predicate that readFirst needs from typeof. It can't from
 * Number.isFinite, so isNumber spells it out.
 */
const isBoolean = (value: unknown) => typeof value === "boolean";
/**
 * NaN, Infinity and numbers sent as text don't fit: an interval of "5" ends up as null.
 */
const isNumber = (value: unknown): value is number => Number.isFinite(value);

const readText = (answer: unknown, ...keys: string[]) =>
  readFirst(answer, keys, isFilledText)?.trim() ?? null;
const readAddress = (answer: unknown, ...keys: string[]) =>
  readFirst(answer, keys, isWebAddress)?.trim() ?? null;

/**
 * Without a usable field the user counts as not connected, and no error is raised.
 */
function normalizeStatus(answer: unknown): SubscriptionStatus {
  const states = ["connected", "authenticated", "is_connected"];
  return {
    connected: readFirst(answer, states, isBoolean) ?? false,
    accountEmail: readText(answer, "account_email", "email", "account"),
  };
}

function normalizeDeviceChallenge(answer: unknown): DeviceChallenge {
  const deviceCode = readText(answer, "device_code", "deviceCode");
  const userCode = readText(answer, "user_code", "userCode");
  const verificationUri = readAddress(
    answer,
    "verification_uri",
    "verificationUri",
    "verification_url",
    "verificationUrl",
  );
  // The user can't confirm without these three. An address that isWebAddress turns down counts as
  // missing too, while the complete address and the interval may be null.
  if (!deviceCode || !userCode || !verificationUri) {
    throw new Error("Subscription device login response is incomplete");
  }
  return {
    deviceCode,
    userCode,
    verificationUri,
    verificationUriComplete: readAddress(
      answer,
      "verification_uri_complete",
      "verificationUriComplete",
      "verification_url_complete",
      "verificationUrlComplete",
    ),
    intervalSeconds: readFirst(
      answer,
      ["interval", "interval_seconds", "intervalSeconds"],
      isNumber,
    ),
  };
}

/**
 * Takes a bare array or one under "models", and drops what is no text: { models: ["a", 1] } gives
 * ["a"]. Any other answer gives an empty list.
 */
function normalizeModels(answer: unknown): string[] {
  const models = isRecord(answer) ? answer.models : answer;
  return Array.isArray(models) ? models.filter((model) => typeof model === "string") : [];
}

/**
 * Opened for each call, so the options are read at that moment and not once when the module loads.
 */
const openClient = () => new AgentServerClient(getAgentServerClientOptions());

/** The user's ChatGPT subscription, which only a local agent server can hold. */
export const LLMSubscriptionService = {
  async getOpenAIModels(): Promise<string[]> {
    return normalizeModels(await openClient().get(`${ENDPOINT}/models`));
  },

  async getOpenAIStatus(): Promise<SubscriptionStatus> {
    return normalizeStatus(await openClient().get(`${ENDPOINT}/status`));
  },

  async startOpenAIDeviceLogin(): Promise<DeviceChallenge> {
    return normalizeDeviceChallenge(await openClient().post(`${ENDPOINT}/device/start`));
  },

  /** Not connected: the user has not confirmed yet. */
  async pollOpenAIDeviceLogin(deviceCode: string): Promise<SubscriptionStatus> {
    const body = { device_code: deviceCode };
    return normalizeStatus(await openClient().post(`${ENDPOINT}/device/poll`, body));
  },

  async logoutOpenAI(): Promise<SubscriptionStatus> {
    return normalizeStatus(await openClient().post(`${ENDPOINT}/logout`));
  },
};
