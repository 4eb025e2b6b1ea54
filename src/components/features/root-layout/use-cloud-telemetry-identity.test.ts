// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { trackCloudConversationReady } from "#/services/cloud-funnel-analytics.ts";
import { openTestAnalytics } from "#/services/telemetry/open-test-analytics.ts";
import {
  configureTelemetry,
  getTelemetryDistinctId,
  setTelemetryConsent,
} from "#/services/telemetry/telemetry.ts";
import { useCloudTelemetryIdentity } from "./use-cloud-telemetry-identity.ts";

// Runs the identity hook against a test cloud and a recording analytics server, and checks what
// arrives there.
test("events name the user of a cloud, whose sign-in by cookie counts once", async () => {
  const { address, waitForEvent } = await openTestAnalytics();
  configureTelemetry({ apiKey: "phc_test", apiHost: address });
  await setTelemetryConsent("granted");
  await openTestCloud();
  // The hook reports a sign-in just for backends with the auth mode `cookie`, so the test cloud is
  // given that mode.
  setRegisteredBackends((backends) =>
    backends.map((backend) =>
      backend.kind === "cloud" ? { ...backend, authMode: "cookie" } : backend,
    ),
  );
  // Without an address the hook holds the sign-in back, and `backend_added` would not come.
  await SettingsService.saveSettings({ git_user_email: "me@example.com" });

  // Each round mounts the hook anew, like a reload of the page. The second one finds the mark that
  // the first has left and must not report the sign-in again.
  for (let visit = 0; visit < 2; visit++) {
    const { unmount } = renderTestHook(useCloudTelemetryIdentity);
    await vi.waitFor(async () => expect(await getTelemetryDistinctId()).toBe("org-1"));
    unmount();
  }
  // `task` is what ends up at the end of `$insert_id` below.
  trackCloudConversationReady("task", "conversation");
  await waitForEvent("$identify");
  // The first event is cut off below, and the rest is sorted by name, which puts `$identify`
  // before `backend_added` and `cloud_conversation_ready`.
  const events = await waitForEvent("cloud_conversation_ready");
  const email = { cloud_user_email: "me@example.com" };
  // Requests overtake one another on their way.
  const byName = events.slice(1).sort((first, second) => first.event.localeCompare(second.event));
  // `toMatchObject` compares the length of arrays too, so a second `backend_added` would fail
  // here.
  expect(byName).toMatchObject([
    { event: "$identify", properties: { distinct_id: "org-1" } },
    { event: "backend_added", properties: { ...email, connection_method: "cloud_cookie" } },
    {
      event: "cloud_conversation_ready",
      properties: { ...email, $insert_id: "agent_tavrel:cloud_conversation_ready:task" },
    },
  ]);
});
