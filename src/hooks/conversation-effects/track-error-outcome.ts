import type { ErrorClassification } from "@velquin/agent-server-client";
import { trackEvent } from "#/services/telemetry/telemetry.ts";

type ErrorSource = "conversation" | "agent" | "planning_conversation" | "planning_agent";

/** Errors that tell of a fault of ours. Every other kind is an ordinary way for a turn to end. */
const DIAGNOSTIC_KINDS: readonly string[] = ["internal", "unknown"];

export function buildErrorOutcome(
  source: ErrorSource,
  { eventId, ...metadata }: { eventId: string } & Record<string, string>,
  classification?: ErrorClassification | null,
) {
  const kind = classification?.kind ?? "unknown";
  return {
    ...metadata,
    current_url: window.location.href,
    error_source: source,
    error_kind: kind,
    error_id: classification?.error_id ?? eventId,
    error_telemetry: DIAGNOSTIC_KINDS.includes(kind) ? "diagnostic" : "outcome",
  };
}

/** Tells analytics that a turn went wrong, if the user has agreed. */
export function trackErrorOutcome(...outcome: Parameters<typeof buildErrorOutcome>): void {
  void trackEvent("error_outcome", buildErrorOutcome(...outcome));
}
