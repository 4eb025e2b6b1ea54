// @vitest-environment jsdom
import { expect, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { openTestAnalytics } from "#/services/telemetry/open-test-analytics.ts";
import { configureTelemetry, setTelemetryConsent } from "#/services/telemetry/telemetry.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { useStartLaunch } from "./use-start-launch.ts";

/**
 * Opened before the test runs, because telemetry needs the address when it is configured.
 */
const { address, waitForEvent } = await openTestAnalytics();

test("an assisted set-up is created when its conversation is, whose agent knows the event sources", async () => {
  configureTelemetry({ apiKey: "phc_test", apiHost: address });
  await setTelemetryConsent("granted");
  const { backend, getRequests, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  // The answer comes 100 ms late, so a start that didn't wait for it would send its request
  // without the event source that the last line looks for.
  const capabilities = {
    method: "GET",
    path: "/api/automation/v1/capabilities",
    body: { eventSources: ["pager"] },
    delay_ms: 100,
  };
  // The template id is what makes the start report to analytics. Without a form in the launch, the
  // handing over is skipped.
  const launchId = useConversationLaunchStore.getState().begin({
    backendId: backend.id,
    orgId: null,
    message: "Help",
    automationTemplateId: "digest",
    request: { query: "Help", automationSetup: true },
  });
  const { result } = renderTestHook(useStartLaunch);
  // The first attempt fails at creation, so only the failure event may appear.
  await setFaults(capabilities, { method: "POST", path: "/api/conversations", status: 500 });
  await result.current(launchId);
  const failure = await waitForEvent("automation_setup_failed");
  expect(failure.map(({ event }) => event)).not.toContain("automation_setup_created");

  // The failing answer is left out now, and the same launch id is tried again, as a user's retry
  // would do.
  await setFaults(capabilities);
  await result.current(launchId);
  const events = await waitForEvent("automation_setup_created");
  expect(events.find(({ event }) => event === "automation_setup_created")).toMatchObject({
    properties: { automation_id: "digest", setup_mode: "assisted" },
  });
  // Both attempts went to this path, hence the last one, which succeeded.
  const start = (await getRequests()).findLast(({ path }) => path === "/api/conversations");
  expect(JSON.stringify(start)).toContain("pager");
});
