// @vitest-environment jsdom
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { SettingsService } from "#/api/settings-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useLlmConfigured } from "#/hooks/llm-profiles/use-llm-configured.ts";
import { useStoreLlmProfile } from "./use-store-llm-profile.ts";

test("the first profile of a cloud can be used at once, with the cloud's own key", async () => {
  await openTestCloud({ orgId: "org-2" });
  await SettingsService.saveSettings({ agent_settings_diff: { llm: { model: "openai/gpt-4" } } });
  const environment = getActiveBackend();
  const { result } = renderTestHook(() => ({
    ...useStoreLlmProfile(environment, null, () => {}),
    llm: useLlmConfigured(),
  }));
  await vi.waitFor(() =>
    expect(result.current.llm).toEqual({ isConfigured: false, isLoading: false }),
  );
  await act(() => result.current.store("mine", { model: "velquin/deepseek-v4-flash" }));
  await vi.waitFor(() =>
    expect(result.current.llm).toEqual({ isConfigured: true, isLoading: false }),
  );
});
