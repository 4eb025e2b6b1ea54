import { AGENT_TAVREL_CLIENT_SOURCE } from "#/api/client-source.ts";
import { getBackendTelemetryProperties } from "./telemetry/event-properties.ts";
import { trackEvent } from "./telemetry/telemetry.ts";

const cloudBackendContext = getBackendTelemetryProperties({ backendKind: "cloud" });
const cloudLoginBackendContext = getBackendTelemetryProperties({
  backendKind: "cloud",
  connectionMethod: "cloud_login",
});

/** `source` is the screen where the user began to sign in. The cloud's address is not sent. */
export function trackCloudDeviceAuthorizationStarted(_cloudHost: string, source?: string): void {
  void trackEvent("cloud_device_authorization_started", { ...cloudLoginBackendContext, source });
}

export function trackCloudDeviceAuthorizationSucceeded(_cloudHost: string, source?: string): void {
  void trackEvent("cloud_device_authorization_succeeded", { ...cloudLoginBackendContext, source });
}

/** Counted once for a task, however often the page and its copies in other tabs see it get ready. */
export function trackCloudConversationReady(taskId: string, conversationId: string): void {
  const name = "cloud_conversation_ready";
  void trackEvent(name, {
    ...cloudBackendContext,
    $insert_id: `${AGENT_TAVREL_CLIENT_SOURCE}:${name}:${taskId}`,
    task_id: taskId,
    conversation_id: conversationId,
  });
}
