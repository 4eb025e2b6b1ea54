/*
 * Applies an edited default profile to a test agent server and checks what was written. The app
 * reaches the server through a relay that records requests, while set-up uses the server directly
 * and so stays out of the count.
 */
import { QueryClient } from "@tanstack/react-query";
import { ProfilesClient, SettingsClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { enabledMcpServerNames } from "#/utils/profiles/profile-resource-refs.ts";
import { applyDefaultProfileToSettings } from "./apply-default-profile-to-settings.ts";

test("an edit of the default profile reaches the settings, or changes nothing", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  const settings = new SettingsClient(backend);
  const relay = await openTestRelay(backend);
  setRegisteredBackends(() => [relay.backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  await settings.createMcpServer("git", { transport: "stdio", command: "git-server" });
  await settings.createMcpServer("web", { transport: "http", url: "http://x", enabled: false });
  const llm = { model: "openai/gpt-4o" };
  await new ProfilesClient(backend).saveProfile("main", { llm, include_secrets: true });

  // Reads are left out, as only writes count as changes.
  const changes = () => relay.received.filter(({ line }) => !line.startsWith("GET"));
  const apply = () =>
    applyDefaultProfileToSettings(new QueryClient(), {
      agent_kind: "velquin",
      llm_profile_ref: "main",
      mcp_server_refs: ["web"],
    });
  // The settings are read before any write, so a refusal here has to leave the server untouched.
  await setFaults({ method: "GET", path: "/api/settings", status: 403, times: 1 });
  await expect(apply()).rejects.toMatchObject({ status: 403 });
  expect(changes()).toEqual([]);

  await apply();
  expect(enabledMcpServerNames(await SettingsService.readSettings())).toEqual(["web"]);
  expect((await new ProfilesClient(backend).listProfiles()).active_profile).toBe("main");
  // Three writes: "main" is activated, "git" is switched off for not being listed, and "web" is
  // switched on.
  expect(changes()).toHaveLength(3);
  // Now server and profile agree, so the second run sends no write and the count stays at 3.
  await apply();
  expect(changes()).toHaveLength(3);
});
