// @vitest-environment jsdom
import { act } from "@testing-library/react";
import { ProfilesClient } from "@velquin/agent-server-client";
import { expect, test, vi } from "vitest";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useLlmConfigured } from "#/hooks/llm-profiles/use-llm-configured.ts";
import { useStoreLlmProfile } from "./use-store-llm-profile.ts";

// A cloud doesn't activate its first profile by itself, so storing has to do it. The configuration
// saved here has no key of its own.
test("the first profile of a cloud can be used at once, with the cloud's own key", async () => {
  await openTestCloud({ orgId: "org-2" });
  await SettingsService.saveSettings({ agent_settings_diff: { llm: { model: "openai/gpt-4" } } });
  const environment = getActiveBackend();
  // Both hooks run in one component, so the refresh at the end of store has to reach the one that
  // is only reading.
  const { result } = renderTestHook(() => ({
    ...useStoreLlmProfile(environment, null, () => {}),
    llm: useLlmConfigured(),
  }));
  // Waits for a settled "not configured" first, so that the later change can only come from the
  // save.
  await vi.waitFor(() =>
    expect(result.current.llm).toEqual({ isConfigured: false, isLoading: false }),
  );
  await act(() => result.current.store("mine", { model: "velquin/deepseek-v4-flash" }));
  await vi.waitFor(() =>
    expect(result.current.llm).toEqual({ isConfigured: true, isLoading: false }),
  );
});

// Covers readBase: it returns what the backend holds now, and the last configuration read once the
// profile is gone.
test("a save adds its changes to what another tab has saved since", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const profiles = new ProfilesClient(backend);
  const save = (api_key: string) =>
    profiles.saveProfile("mine", { llm: { model: "m", api_key }, include_secrets: true });
  const read = () => profiles.getProfile("mine", { exposeSecrets: "encrypted" });
  await save("old");
  const opened = await read();
  const { result } = renderTestHook(() => useStoreLlmProfile(getActiveBackend(), opened, () => {}));
  await save("new");
  const { config } = await read();
  // Were the two alike, the next check would pass for the outdated copy as well.
  expect(config.api_key).not.toBe(opened.config.api_key);
  expect(await act(() => result.current.readBase())).toEqual(config);
  // The name is no longer listed, so readBase falls back to its base. The call before has replaced
  // that with the newer configuration, hence the same result and not the one opened at first.
  await profiles.deleteProfile("mine");
  expect(await act(() => result.current.readBase())).toEqual(config);
});
