// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { useHomePinnedAutomations } from "./use-home-pinned-automations.ts";

afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

function openWindow() {
  // Each window has a cache of its own, as two browser windows do; with a shared one a pin would
  // show in both without having been read from the backend.
  const queryClient = new QueryClient();
  const { result } = renderHook(useHomePinnedAutomations, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>
        <ActiveBackendProvider telemetry={telemetry}>{children}</ActiveBackendProvider>
      </QueryClientProvider>
    ),
  });
  // Waits for canPin as well: a toggle before the settings have loaded is dropped without a word.
  const shows = (...ids: string[]) =>
    vi.waitFor(() => expect(result.current).toMatchObject({ canPin: true, pinnedIds: ids }));
  return { toggle: (id: string) => result.current.togglePin(id), shows };
}

test("two windows keep each other's pins", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  await SettingsService.saveSettings({ home_pinned_automations: ["old"] });
  const [one, other] = [openWindow(), openWindow()];
  await Promise.all([one.shows("old"), other.shows("old")]);

  one.toggle("new");
  // The pin has to be stored before the other window toggles, or the save of that window might
  // read the list without it.
  await vi.waitFor(async () => {
    const { home_pinned_automations } = await SettingsService.readSettings();
    expect(home_pinned_automations).toEqual(["old", "new"]);
  });
  // This window has last seen just "old". Its save reads ["old", "new"] afresh and takes out
  // "old", which leaves ["new"]; storing its own list would have left nothing.
  other.toggle("old");
  await other.shows("new");
});
