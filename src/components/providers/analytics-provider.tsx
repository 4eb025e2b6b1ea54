/*
 * Hands the analytics configuration to the telemetry service and reports a session once the user
 * has consented. Layout effects run before the passive effects of the same commit, so telemetry is
 * configured and the handoff values are set before `useSessionEvent` can report anything.
 */
import { type ReactNode, useEffect, useLayoutEffect, useRef } from "react";
import { useTelemetryConsent } from "#/hooks/use-telemetry-consent.ts";
import { readAnalyticsBootstrap } from "#/services/analytics-handoff.ts";
import { setPendingTelemetryBootstrap } from "#/services/telemetry/analytics-client.ts";
import { setTelemetryWebsiteAttribution } from "#/services/telemetry/event-properties.ts";
import type { TelemetryConfig } from "#/services/telemetry/telemetry-settings.ts";
import { configureTelemetry, trackTavrelNewSession } from "#/services/telemetry/telemetry.ts";

export type AnalyticsConfig = TelemetryConfig & { provider: "posthog" };

/** Starts the analytics client as well, as soon as the user has agreed to it. */
function useSessionEvent(isEnabled: boolean): void {
  const consent = useTelemetryConsent();
  useEffect(() => {
    if (isEnabled && consent === "granted") void trackTavrelNewSession();
  }, [isEnabled, consent]);
}

/** Without a configuration, the page has no analytics. */
export function AnalyticsProvider({
  config,
  children,
}: {
  config?: AnalyticsConfig;
  children: ReactNode;
}) {
  const isEnabled = config !== undefined;
  const { apiKey, apiHost, uiHost } = config ?? {};
  // A ref keeps its value across renders without causing one, so a changed configuration runs the
  // effect again but doesn't read the handoff twice.
  const isHandoffTaken = useRef(false);

  useLayoutEffect(() => {
    // Passes false without a configuration. The dependencies are the single fields, so a new
    // object with equal values configures nothing again.
    configureTelemetry(isEnabled && { apiKey, apiHost, uiHost });
    if (isHandoffTaken.current) return;
    isHandoffTaken.current = true;
    const handoff = readAnalyticsBootstrap();
    setPendingTelemetryBootstrap(handoff?.bootstrap);
    setTelemetryWebsiteAttribution(handoff?.attribution);
  }, [isEnabled, apiKey, apiHost, uiHost]);

  useSessionEvent(isEnabled);
  return children;
}
