/*
 * Gives the current telemetry consent and renders anew when it changes; server rendering gets
 * "pending".
 */
import { useSyncExternalStore } from "react";
import {
  getTelemetryConsent,
  subscribeToTelemetryConsent,
  type TelemetryConsent,
} from "#/services/telemetry/telemetry-consent.ts";

export function useTelemetryConsent(): TelemetryConsent {
  return useSyncExternalStore(subscribeToTelemetryConsent, getTelemetryConsent, () => "pending");
}
