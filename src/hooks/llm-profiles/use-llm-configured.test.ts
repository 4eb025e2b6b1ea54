// @vitest-environment jsdom
import { ProfilesClient } from "@velquin/agent-server-client";
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useLlmConfigured } from "./use-llm-configured.ts";

// The first row needs no key because its address is the user's own. The last has neither a key nor
// such an address, so it can't be used.
test.each([
  ["local/qwen", "http://localhost:1234/v1", true],
  ["ollama/qwen", null, true],
  ["openai/gpt-5.5", null, false],
])("without a key, %s at %s can be used: %s", async (model, base_url, isConfigured) => {
  const { backend } = await openTestAgentServer();
  const profiles = new ProfilesClient(backend);
  await profiles.saveProfile("mine", {
    llm: { model, base_url },
    include_secrets: true,
  });
  // The hook judges the profile that the agent names or the active one, so merely saving this one
  // might leave it out of account.
  await profiles.activateProfile("mine");
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection(null);
  const { result } = renderTestHook(useLlmConfigured);
  // Both fields are compared at once: while the queries load, isConfigured can be false for a
  // model that turns out to be usable.
  await vi.waitFor(() => expect(result.current).toEqual({ isConfigured, isLoading: false }));
});

// Here the model comes from the settings instead of a profile. On a cloud, a model of the velquin
// provider needs no key, while openai/gpt-4 without key or address does.
test.each([
  ["velquin/deepseek-v4-flash", true],
  ["openai/gpt-4", false],
])("without a key, a cloud whose settings name %s can be used: %s", async (model, isConfigured) => {
  await openTestCloud({ orgId: "org-2" });
  await SettingsService.saveSettings({ agent_settings_diff: { llm: { model } } });
  const { result } = renderTestHook(useLlmConfigured);
  await vi.waitFor(() => expect(result.current).toEqual({ isConfigured, isLoading: false }));
});
