/*
 * Signs a user in with a device code: one request fetches the codes, the user approves elsewhere,
 * and polling brings the token. `startDeviceFlow` comes first, and the caller passes its
 * `device_code` and `interval` on to `pollForToken`. Both send through `postForm`, which returns a
 * refusal as a plain object, so each caller decides what it means. Those that end the sign-in
 * become a `DeviceFlowError` in `refusal`.
 */
import { HttpClient } from "../http/http-client.ts";
import { HttpError } from "../http/http-error.ts";

type DeviceFlowErrorCode = "cancelled" | "access_denied" | "expired_token" | "request_failed";

/** Its message is fit to show. */
export class DeviceFlowError extends Error {
  readonly code: DeviceFlowErrorCode;

  constructor(code: DeviceFlowErrorCode, message: string, options?: ErrorOptions) {
    super(message, options);
    this.name = "DeviceFlowError";
    this.code = code;
  }
}

export type DeviceAuthorization = {
  device_code: string;
  user_code: string;
  verification_uri: string;
  /** With the user's code in it. */
  verification_uri_complete: string;
  interval?: number;
  expires_in: number;
};

type RequestOptions = { headers?: Record<string, string>; signal?: AbortSignal };

const DEFAULT_INTERVAL_SECONDS = 5;
const SLOW_DOWN_SECONDS = 5;
/** A timer that is told to wait longer doesn't wait at all. */
const LONGEST_WAIT_MS = 2 ** 31 - 1;

/** Begins a sign-in that the user approves on the cloud's own page (RFC 8628). */
export async function startDeviceFlow(
  host: string,
  { headers }: Pick<RequestOptions, "headers"> = {},
): Promise<DeviceAuthorization> {
  const answer = await postForm(host, "/oauth/device/authorize", {}, { headers });
  // A site that answers 200 with something else, such as `{ title: "Welcome" }`, is caught here.
  if (!answer.device_code || !answer.verification_uri_complete) {
    throw refusal(answer, `${host} offers no sign-in. Check the address, or try again later.`);
  }
  return answer as DeviceAuthorization;
}

/** Resolves once the user has approved. `interval` is in seconds. */
export async function pollForToken(
  host: string,
  deviceCode: string,
  { interval, ...options }: RequestOptions & { interval?: number } = {},
  pause: typeof wait = wait,
): Promise<{ access_token: string }> {
  const form = {
    grant_type: "urn:ietf:params:oauth:grant-type:device_code",
    device_code: deviceCode,
  };
  // A missing, zero, negative or NaN interval falls back to 5 seconds, so the loop can't run
  // without pauses.
  let seconds = interval && interval > 0 ? interval : DEFAULT_INTERVAL_SECONDS;
  // Counts no time itself: a token, a final refusal, a failed request or the signal ends it.
  for (;;) {
    // An abort only cuts the wait short. The request after it gets the same signal and fails, and
    // `postForm` reports that as "cancelled".
    await pause(seconds * 1000, options.signal);
    const answer = await postForm(host, "/oauth/device/token", form, options);
    if (typeof answer.access_token === "string") return { access_token: answer.access_token };
    // The longer interval is kept for later rounds: from 2 seconds, one `slow_down` makes 7 and a
    // second makes 12.
    if (answer.error === "slow_down") seconds += SLOW_DOWN_SECONDS;
    else if (answer.error !== "authorization_pending") {
      throw refusal(answer, `Signing in at ${host} failed. Try again.`);
    }
  }
}

/** Resolves to the body of a refusal too: most of them only ask for patience. */
async function postForm(
  host: string,
  path: string,
  form: Record<string, string>,
  options: RequestOptions,
): Promise<Record<string, unknown>> {
  try {
    const request = { ...options, credentials: "omit" } as const;
    // `Object` turns a null or undefined answer into an empty object, so callers can read its
    // fields unchecked.
    return Object(await new HttpClient({ host }).post(path, new URLSearchParams(form), request));
  } catch (error) {
    if (error instanceof HttpError) return Object(error.response);
    // An abort rejects the request just as a lost connection does, so the signal is asked before
    // the connection is blamed.
    if (options.signal?.aborted)
      throw new DeviceFlowError("cancelled", "Signing in was cancelled.");
    const message = `${host} can't be reached. Check the address and your connection.`;
    throw new DeviceFlowError("request_failed", message, { cause: error });
  }
}

function refusal(answer: Record<string, unknown>, otherwise: string): DeviceFlowError {
  // The server's own sentence wins over `otherwise`. A code other than the two kept below, such as
  // `invalid_grant`, becomes "request_failed".
  const { error, error_description: description } = answer;
  return new DeviceFlowError(
    error === "access_denied" || error === "expired_token" ? error : "request_failed",
    typeof description === "string" ? description : otherwise,
  );
}

/** Ends early when the signal fires. */
async function wait(milliseconds: number, signal: AbortSignal | undefined): Promise<void> {
  // A signal that has already fired sends no further event, so without this line the whole wait
  // would run.
  if (signal?.aborted) return;
  await new Promise<void>((resolve) => {
    // For 1e9 seconds, 1e12 milliseconds are cut to 2147483647, about 24.8 days.
    const timer = setTimeout(end, Math.min(milliseconds, LONGEST_WAIT_MS));
    signal?.addEventListener("abort", end);
    // Timer and abort each undo the other, so repeated polls don't pile up listeners on one
    // signal.
    function end() {
      clearTimeout(timer);
      signal?.removeEventListener("abort", end);
      resolve();
    }
  });
}
