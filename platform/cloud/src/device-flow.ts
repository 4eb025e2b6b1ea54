/*
 * Signs a program in through a browser elsewhere: authorize hands out a secret device code and a
 * short user code, a decision is recorded under the user code, and exchange trades the device code
 * for a key. All of them share one map in memory, keyed by device code, so waiting sign-ins are
 * lost on a restart. The routes for programs are returned apart from the approval route, which
 * needs a browser session, and decide is returned for callers that settle a sign-in directly.
 */
import { randomBytes, randomInt } from "node:crypto";
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";
import type { Accounts } from "./accounts.ts";
import { readForm } from "../../server-kit/src/http/read-form.ts";

type Decision = "approve" | "deny" | "expire";
/**
 * A null decision means that the sign-in still waits. expiresAt is in milliseconds, unlike the
 * lifetime in seconds below.
 */
type Device = { userCode: string; expiresAt: number; decision: Decision | null };

const LIFETIME_SECONDS = 600;
const INTERVAL_SECONDS = 5;
/** Without vowels, so that no words appear, and without letters that look like digits. */
const LETTERS = "BCDFGHJKMNPQRSTVWXZ";

const REFUSALS = {
  authorization_pending: "The sign-in has not been approved yet.",
  access_denied: "The sign-in was refused.",
  expired_token: "The code has expired. Start the sign-in again.",
  unsupported_grant_type: "Only device codes are exchanged here.",
};

/** Signs a program in that has no browser of its own (RFC 8628). */
export type DeviceFlow = ReturnType<typeof openDeviceFlow>;

export function openDeviceFlow(accounts: Accounts, publicUrl: string) {
  const devices = new Map<string, Device>();

  const refuse = (error: keyof typeof REFUSALS) => {
    const error_description = REFUSALS[error];
    return new ApiError(400, error_description, { error, error_description });
  };

  function authorize() {
    // Old entries are cleared out only here, when a new sign-in begins; exchange and decide
    // therefore check the time themselves.
    for (const [code, { expiresAt }] of devices) if (expiresAt < Date.now()) devices.delete(code);
    const deviceCode = randomBytes(32).toString("base64url");
    // Eight letters out of 19 give about 17 billion codes, shown in two groups such as BCDF-GHJK.
    const letters = Array.from({ length: 8 }, () => LETTERS[randomInt(LETTERS.length)]).join("");
    const userCode = `${letters.slice(0, 4)}-${letters.slice(4)}`;
    const expiresAt = Date.now() + LIFETIME_SECONDS * 1000;
    devices.set(deviceCode, { userCode, expiresAt, decision: null });
    const address = `${publicUrl}/oauth/device/verify`;
    return {
      device_code: deviceCode,
      user_code: userCode,
      verification_uri: address,
      verification_uri_complete: `${address}?user_code=${encodeURIComponent(userCode)}`,
      expires_in: LIFETIME_SECONDS,
      interval: INTERVAL_SECONDS,
    };
  }

  function exchange(deviceCode: string) {
    const device = devices.get(deviceCode);
    const isExpired = !device || device.expiresAt < Date.now() || device.decision === "expire";
    if (isExpired) throw refuse("expired_token");
    // Nothing is deleted while the sign-in waits, so the program can ask again with the same code.
    if (device.decision === null) throw refuse("authorization_pending");
    // Deleted before the outcome is given, so one approval yields one key. Asking again after
    // that, or after a refusal, ends in expired_token.
    devices.delete(deviceCode);
    if (device.decision === "deny") throw refuse("access_denied");
    return { access_token: accounts.createKey(), token_type: "Bearer" };
  }

  /** Tells whether a sign-in waits for that code. */
  function decide(typedCode: string, decision: Decision): boolean {
    // Case, hyphens and spaces don't count: "bcdf ghjk" matches BCDF-GHJK.
    const plain = (code: string) => code.toUpperCase().replace(/[^A-Z]/g, "");
    // A sign-in already decided is passed over, so the first decision stands and a second one
    // returns false.
    const device = [...devices.values()].find(
      ({ userCode, expiresAt, decision: earlier }) =>
        plain(userCode) === plain(typedCode) && earlier === null && expiresAt >= Date.now(),
    );
    if (device) device.decision = decision;
    return device !== undefined;
  }

  /** Asked by programs and by pages of any origin, before there is a key. */
  const openRoutes: Route[] = [
    jsonRoute("POST", "/oauth/device/authorize", authorize),
    jsonRoute("POST", "/oauth/device/token", async (request) => {
      const form = await readForm(request);
      if (form.get("grant_type") !== "urn:ietf:params:oauth:grant-type:device_code") {
        throw refuse("unsupported_grant_type");
      }
      return exchange(form.get("device_code") ?? "");
    }),
  ];
  const approvalRoute = jsonRoute("POST", "/oauth/device/verify-authenticated", async (request) => {
    // Only a browser's own session: a key must not beget keys.
    if (!accounts.holdsSession(request)) throw new ApiError(401, "Not authenticated");
    const code = (await readForm(request)).get("user_code") ?? "";
    if (!decide(code, "approve")) throw new ApiError(400, "No sign-in waits for this code.");
    return { ok: true };
  });
  return { openRoutes, approvalRoute, decide };
}
