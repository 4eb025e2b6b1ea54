/*
 * Asks for consent through the local banner while the active backend is of kind "local", and
 * renders nothing for other kinds or on a page locked to a cloud.
 */
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { LocalTelemetryConsentBanner } from "./local-telemetry-consent-banner.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";

/** A cloud asks its users itself. */
export function TelemetryConsentBanner({ onChoice }: { onChoice?: () => void }) {
  const { backend } = useActiveBackend();
  if (getLockedCloudHost() || backend.kind !== "local") return null;
  return <LocalTelemetryConsentBanner backend={backend} onChoice={onChoice} />;
}
