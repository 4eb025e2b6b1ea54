// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, renderHook } from "@testing-library/react";
import { DEFAULT_ENABLED_SKILL_NAMES } from "@velquin/extensions/skills";
import { afterEach, expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useSkillEnablementMigration } from "./use-skill-enablement-migration.ts";

// Ends the hooks of the test, which would otherwise stay subscribed to the backend store.
afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

test("a choice of skills waits for the real settings before it becomes explicit", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { backend, setFaults, getRequests } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  // Only the disabled skills are stored, which is the state that the migration looks for. This has
  // to come before the fault, and it is the first save that the server counts.
  await SettingsService.saveSettings({ disabled_skills: ["mine"] });
  await setFaults({ method: "GET", path: "/api/settings", status: 403 });
  const { result } = renderHook(
    () => {
      // Runs beside the settings hook under the same client, so both see the same record and the
      // refetch below reaches the migration too.
      useSkillEnablementMigration();
      return useSettings();
    },
    {
      wrapper: ({ children }) => (
        <QueryClientProvider client={new QueryClient()}>
          <ActiveBackendProvider telemetry={telemetry}>{children}</ActiveBackendProvider>
        </QueryClientProvider>
      ),
    },
  );
  await vi.waitFor(() => expect(result.current.data?.is_substitute).toBe("defaults"));
  // Counts in the server's own log, so a save that the client never showed would be noticed.
  const countSaves = async () =>
    (await getRequests()).filter(({ method }) => method === "PATCH").length;
  // Just the save from the setup: defaults in place of the real settings have not set off the
  // migration.
  expect(await countSaves()).toBe(1);

  await setFaults();
  // The real record has no explicit choice yet, which enables the migration. It saves one and
  // invalidates the settings, so the hook shows it without another refetch, with "mine" still off.
  await result.current.refetch();
  await vi.waitFor(() =>
    expect(result.current.data).toMatchObject({
      enabled_skills: DEFAULT_ENABLED_SKILL_NAMES,
      disabled_skills: ["mine"],
    }),
  );
  // One save from the setup and one from the migration, which must not run again on the record it
  // has changed.
  expect(await countSaves()).toBe(2);
  warn.mockRestore();
});
