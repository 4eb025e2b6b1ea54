// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, test, vi } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { getTelemetryConsent } from "#/services/telemetry/telemetry-consent.ts";
import { setTelemetryConsent } from "#/services/telemetry/telemetry.ts";
import { AppSettingsPage } from "./app-settings-page.tsx";

// Unmounts what a test has rendered, so the next one starts with an empty document.
afterEach(cleanup);

/**
 * Gives the provider both methods to call, and they do nothing.
 */
const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

test("whoever has refused analytics stays out of them when a cloud's settings are saved", async () => {
  const { getRequests } = await openTestCloud();
  // The refusal is stored before the page mounts, so the form has it from its first render.
  await setTelemetryConsent("denied");
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ActiveBackendProvider telemetry={telemetry}>
        <AppSettingsPage />
      </ActiveBackendProvider>
    </QueryClientProvider>,
  );
  // The switch appears only after the settings have been read, hence the waiting query. The submit
  // button can then be looked up directly.
  await userEvent.click(await screen.findByTestId("enable-sound-notifications-switch"));
  await userEvent.click(screen.getByTestId("submit-button"));
  await vi.waitFor(async () => {
    // Reads don't count. Comparing the whole list demands exactly one write, holding just the
    // changed key.
    const saves = (await getRequests()).filter(({ method }) => method !== "GET");
    expect(saves.map(({ body }) => body)).toEqual([{ enable_sound_notifications: true }]);
  }, 5000);
  // The consent is checked once the button is disabled, not as soon as the request is seen.
  await vi.waitFor(() =>
    expect(screen.getByTestId("submit-button")).toHaveProperty("disabled", true),
  );
  expect(getTelemetryConsent()).toBe("denied");
});
