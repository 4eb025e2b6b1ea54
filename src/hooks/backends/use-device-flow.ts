import { useEffect, useRef, useState } from "react";
import {
  isValidVerificationUrl,
  pollForToken,
  startDeviceFlow,
  withLocalSignupSource,
} from "#/api/cloud/device-flow.ts";
import {
  trackCloudDeviceAuthorizationStarted,
  trackCloudDeviceAuthorizationSucceeded,
} from "#/services/cloud-funnel-analytics.ts";
import type { SignInWindow } from "#/utils/backends/open-sign-in-window.ts";

export type DeviceFlowState =
  | { status: "idle" | "starting" }
  /** The address is null when the cloud gave one that the page must not open. */
  | { status: "awaiting_authorization"; verificationUrl: string | null }
  | { status: "error"; error: string };

/** Signs in at a cloud, whose own page asks the user in another window. */
export function useDeviceFlow() {
  const [state, setState] = useState<DeviceFlowState>({ status: "idle" });
  const run = useRef<AbortController | null>(null);
  useEffect(() => () => run.current?.abort(), []);

  function cancel() {
    run.current?.abort();
    setState({ status: "idle" });
  }

  /**
   * Resolves to a key for the cloud's API, and to null when there is none. `source` is the screen
   * where the user began, for analytics.
   */
  async function start(
    host: string,
    signInWindow: SignInWindow,
    source?: string,
  ): Promise<string | null> {
    run.current?.abort();
    const { signal } = (run.current = new AbortController());
    signal.addEventListener("abort", signInWindow.close);
    setState({ status: "starting" });
    try {
      const { device_code, interval, ...answer } = await startDeviceFlow(host);
      if (signal.aborted) return null;
      trackCloudDeviceAuthorizationStarted(host, source);
      const address = answer.verification_uri_complete;
      const verificationUrl = isValidVerificationUrl(address)
        ? withLocalSignupSource(address, host)
        : null;
      setState({ status: "awaiting_authorization", verificationUrl });
      if (verificationUrl) {
        signInWindow.show(verificationUrl);
      } else {
        signInWindow.close();
        console.error("Invalid verification URL protocol");
      }

      const { access_token } = await pollForToken(host, device_code, { interval, signal });
      if (signal.aborted) return null;
      trackCloudDeviceAuthorizationSucceeded(host, source);
      setState({ status: "idle" });
      return access_token;
    } catch (error) {
      if (signal.aborted) return null;
      setState({ status: "error", error: error instanceof Error ? error.message : String(error) });
      return null;
    } finally {
      signInWindow.close();
    }
  }

  return { state, start, cancel };
}
