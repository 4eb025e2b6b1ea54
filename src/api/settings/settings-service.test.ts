// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openSettings, SettingsService } from "./settings-service.ts";
import { isSubstituteSettings } from "./settings.ts";

const SETTINGS = { method: "GET", path: "/api/settings" };

/**
 * The settings cache is shared by the whole module and outlives a test, so it is emptied before
 * the new server becomes the active backend.
 */
async function openLocalBackend() {
  const server = await openTestAgentServer();
  SettingsService.invalidateCache();
  setRegisteredBackends(() => [server.backend]);
  setActiveBackendSelection({ backendId: server.backend.id, orgId: null });
  const countRequests = async () => {
    const requests = await server.getRequests();
    // Requests of every method on this path count, so a save sent there would show up as well as a
    // read.
    return requests.filter(({ path }) => path === SETTINGS.path).length;
  };
  return { ...server, countRequests };
}

test("an agent server is asked once, until something is saved or its address changes", async () => {
  const { backend, countRequests } = await openLocalBackend();
  await SettingsService.getSettings();
  await SettingsService.getSettings();
  expect(await countRequests()).toBe(1);
  // The id is the same, but the other connectionRevision makes the cached answer unusable.
  await openSettings({
    backend: { ...backend, connectionRevision: 1 },
    orgId: null,
  }).getSettings();
  expect(await countRequests()).toBe(2);

  // Nothing of this is kept by the backend.
  await SettingsService.saveSettings({ llm_model: "m", agent_settings_diff: {} });
  // llm_model is no app preference and the empty difference is compacted away, so saveSettings
  // returns before it sends anything or clears the cache.
  expect(await countRequests()).toBe(2);
  await SettingsService.saveSettings({
    language: "de",
    agent_settings_diff: { llm: { model: "m" } },
    conversation_settings_diff: { security_analyzer: null },
  });
  // The save has cleared the cache, so this asks the server again; llm_model and security_analyzer
  // are filled from the stored blocks.
  expect(await SettingsService.getSettings()).toMatchObject({
    language: "de",
    llm_model: "m",
    security_analyzer: null,
  });
});

test("an answer from before a save is not kept", async () => {
  const { setFaults } = await openLocalBackend();
  // This read goes past the cache, so the next getSettings still has to ask the server.
  const body = await SettingsService.fetchSettingsFromApi();
  // The next read gets the old body 300 ms late, which leaves the save time to finish first.
  await setFaults({ ...SETTINGS, body, delay_ms: 300, times: 1 });
  // Not awaited, because the read must be under way when the save clears the cache.
  const early = SettingsService.getSettings();
  await SettingsService.saveSettings({ language: "de" });
  expect((await early).language).toBeNull();
  // The save replaced the cache's map, so the late answer went to its caller without being stored,
  // and this call asks anew.
  expect((await SettingsService.getSettings()).language).toBe("de");
});

test("defaults that stand in for unreadable settings are marked, and never saved", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  // The last two arrive as successful answers, but fetchAnswer refuses them: one is no record, the
  // other has no agent_settings.
  const faults = [
    { status: 401 },
    { status: 500 },
    { status: 422, body: { detail: "Correct the file." } },
    { drop: true },
    { body: "<html>Sign in to this network</html>" },
    { body: {} },
  ];
  const substitutes = await Promise.all(
    faults.map(async (fault) => {
      const { backend, setFaults } = await openTestAgentServer();
      await setFaults({ ...SETTINGS, ...fault });
      // Cached and pending answers are kept by backend id, so each case gets its own id and can't
      // share a result with the others running beside it.
      const active = { backend: { ...backend, id: JSON.stringify(fault) }, orgId: null };
      // The catch is attached at once, so that a rejection during the wait for getSettings is
      // already handled.
      const reading = openSettings(active)
        .readSettings()
        .catch((error: unknown) => error);
      const settings = await openSettings(active).getSettings();
      expect(await reading).toBeInstanceOf(Error);
      return settings;
    }),
  );
  setRegisteredBackends(() => []);
  substitutes.push(await SettingsService.getSettings());
  expect(substitutes.map(isSubstituteSettings)).toEqual(substitutes.map(() => true));
  // Empty reasons become empty lists and vanish, which leaves the one detail that the server gave
  // with its 422.
  const reasons = substitutes.flatMap(({ substitute_reason }) => substitute_reason || []);
  expect(reasons).toEqual(["Correct the file."]);
  for (const settings of substitutes) {
    // The spread carries is_substitute along, and assertNoSubstitute throws on it before anything
    // is sent.
    const save = SettingsService.saveSettings({ ...settings, language: "de" });
    await expect(save).rejects.toThrow(settings.substitute_reason || "SETTINGS$FETCH_ERROR");
  }
  warn.mockRestore();
});

test("a conversation starts with secrets that the agent server can open, or not at all", async () => {
  const { setFaults } = await openLocalBackend();
  const docs = { transport: "http", url: "https://docs" } as const;
  await SettingsService.saveSettings({
    agent_settings_diff: { llm: { api_key: "secret" } },
    disabled_skills: ["mine"],
  });
  await SettingsService.createMcpServer("docs", docs);
  await SettingsService.patchMcpServer("docs", { auth: { strategy: "bearer", value: "token" } });
  // Puts the masked answer into the cache, which must not serve the conversation: the two
  // exposures are cached apart.
  await SettingsService.getSettings();

  // Unlike getSettings, the call below passes the error on instead of using defaults. The failure
  // isn't cached, so the call after it succeeds.
  await setFaults({ ...SETTINGS, status: 403, times: 1 });
  await expect(SettingsService.getSettingsForConversation()).rejects.toMatchObject({ status: 403 });
  const { agentSettings, skillEnablement } = await SettingsService.getSettingsForConversation();
  // Neither the plain values nor a mask made of asterisks may appear as a quoted string.
  expect(JSON.stringify(agentSettings)).not.toMatch(/"(secret|token|\*+)"/);
  expect(agentSettings).toMatchObject({
    llm: { api_key: expect.any(String) },
    mcp_config: { docs: { ...docs, auth: { value: expect.any(String) } } },
  });
  expect(skillEnablement).toEqual({ disabledSkills: ["mine"], enabledSkills: undefined });

  // One patch does both: null removes docs, and the entry adds manual.
  await SettingsService.patchMcpConfig({ docs: null, manual: docs });
  expect((await SettingsService.getSettings()).mcp_config).toEqual({ manual: docs });
  await SettingsService.deleteMcpServer("manual");
  expect((await SettingsService.getSettings()).mcp_config).toEqual({});
});
