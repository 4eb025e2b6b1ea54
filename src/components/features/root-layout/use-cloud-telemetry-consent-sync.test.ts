// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { setActiveBackendSelection } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import {
  getPendingCloudTelemetryConsent,
  getTelemetryConsent,
} from "#/services/telemetry/telemetry-consent.ts";
import { setTelemetryConsent } from "#/services/telemetry/telemetry.ts";
import { useCloudTelemetryConsentSync } from "./use-cloud-telemetry-consent-sync.ts";

// Covers the path from a choice made under one backend to the save in the cloud that becomes
// active later.
test("a choice waits for the user's cloud, where it is saved once", async () => {
  const { backend, served, getRequests } = await openTestCloud();
  // The choice is made while the cloud is not the active backend, so it has to stay pending until
  // the switch below.
  setActiveBackendSelection({ backendId: served.id, orgId: null });
  await setTelemetryConsent("granted");
  renderTestHook(useCloudTelemetryConsentSync);

  // Its settings say no.
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  // The hook clears the pending choice once the settings hold the same value, so this waits for
  // more than the sending of the request.
  await vi.waitFor(() => expect(getPendingCloudTelemetryConsent()).toBeNull());
  expect(getTelemetryConsent()).toBe("granted");
  // The effect runs several times during the switch and the save, yet just one writing request may
  // result.
  const saves = (await getRequests()).filter(({ method }) => method !== "GET");
  expect(saves.map(({ body }) => body)).toEqual([{ user_consents_to_analytics: true }]);
});

// The opposite direction: nothing is pending, so the refusal in the cloud's settings becomes the
// browser's consent, and taking it over must not count as a new choice to be saved.
test("without a choice of its own, the browser takes over what the settings say", async () => {
  await openTestCloud();
  renderTestHook(useCloudTelemetryConsentSync);
  await vi.waitFor(() => expect(getTelemetryConsent()).toBe("denied"));
  expect(getPendingCloudTelemetryConsent()).toBeNull();
});
