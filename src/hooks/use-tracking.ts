import { useEffect } from "react";
import { getCachedAgentServerVersion } from "#/api/agent-server-compatibility/agent-server-info.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAutomationSdkVersion } from "#/hooks/backends/use-automation-sdk-version.ts";
import { setTelemetryBackendContext } from "#/services/telemetry/event-properties.ts";
import {
  createProductTracking,
  type ProductTracking,
} from "#/services/telemetry/product-events.ts";
import { trackEvent } from "#/services/telemetry/telemetry.ts";

/** Tells analytics what the user does, if they have agreed. */
export function useTracking(): ProductTracking {
  const { kind, host } = useActiveBackend().backend;
  const automationSdkVersion = useAutomationSdkVersion();
  const currentUrl = window.location.href;

  const describeBackend = () =>
    setTelemetryBackendContext({
      backendKind: kind,
      agentServerVersion: getCachedAgentServerVersion(host),
      automationSdkVersion,
    });
  // For the events that the client sends by itself: each page that the user opens.
  useEffect(describeBackend, [kind, host, automationSdkVersion]);

  return createProductTracking(({ name, properties }) => {
    describeBackend();
    void trackEvent(name, { current_url: currentUrl, ...properties });
  });
}
