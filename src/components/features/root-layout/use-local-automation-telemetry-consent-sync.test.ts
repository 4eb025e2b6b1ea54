// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import { startRecordingServer } from "../../../../platform/agent-server-client/src/testing/recording-server.ts";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { setTelemetryConsent } from "#/services/telemetry/telemetry.ts";
import { useLocalAutomationTelemetryConsentSync } from "./use-local-automation-telemetry-consent-sync.ts";

// Follows the reports through a failure, a change of mind and a changed connection.
test("the automation backend hears each choice, as soon as it can", async () => {
  const server = await startRecordingServer();
  onTestFinished(server.close);
  // Grows by one entry for each report that reaches the server, including the one it turns down,
  // so repeated attempts are visible.
  const reports: unknown[] = [];
  // The status is chosen after the report is recorded: the first makes the length 1 and gets 503,
  // the second makes it 2 and gets 204.
  server.answer = ({ line, body }, response) => {
    response.setHeader("Access-Control-Allow-Origin", "*");
    response.setHeader("Access-Control-Allow-Headers", "*");
    if (line === "POST /api/automation/v1/telemetry/consent") {
      reports.push(JSON.parse(body).consent_granted);
    }
    // It is down at first.
    response.writeHead(reports.length === 1 ? 503 : 204).end();
  };

  const backend = {
    id: "local",
    name: "Local",
    host: server.host,
    apiKey: "key",
    kind: "local",
  } as const;
  setRegisteredBackends(() => [backend]);
  await setTelemetryConsent("granted");
  renderTestHook(useLocalAutomationTelemetryConsentSync);
  // The second `true` is the same choice sent again after the 503, not a new one.
  await vi.waitFor(() => expect(reports).toEqual([true, true]));

  await setTelemetryConsent("denied");
  // A single `false` shows that the old choice is no longer being repeated.
  await vi.waitFor(() => expect(reports).toEqual([true, true, false]));
  // The same server by another key.
  setRegisteredBackends(() => [{ ...backend, connectionRevision: 1 }]);
  // The choice is unchanged, but `connectionRevision` is a dependency of the effect, so the
  // changed connection hears it again.
  await vi.waitFor(() => expect(reports).toEqual([true, true, false, false]));
});
