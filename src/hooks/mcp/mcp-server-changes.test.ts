// @vitest-environment jsdom
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import {
  AgentProfilesClient,
  MarketplacesClient,
  type McpServerEntry,
  SettingsClient,
} from "@velquin/agent-server-client";
import { expect, onTestFinished, test } from "vitest";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { type Loss, openTestRelay } from "#/api/open-test-relay.ts";
import type { TestedMcpServer } from "#/api/mcp/test-mcp-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { openTestAnalytics } from "#/services/telemetry/open-test-analytics.ts";
import { configureTelemetry, setTelemetryConsent } from "#/services/telemetry/telemetry.ts";
import { flattenMcpConfig, type InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import { useAddMcpServer } from "./use-add-mcp-server.ts";
import { useDeleteMcpServer } from "./use-delete-mcp-server.ts";
import { useMcpServerHealth } from "./use-mcp-server-health.ts";
import { useSaveFieldsAsSecrets } from "./use-save-fields-as-secrets.ts";
import { useUpdateMcpServer } from "./use-update-mcp-server.ts";

/**
 * What the settings show on reading in place of a stored credential or environment value.
 */
const MASK = "**********";
/**
 * Carries a credential, unlike `files`, and this decides which of the two can be renamed below.
 */
const docs: McpServerEntry = {
  transport: "http",
  url: "http://docs",
  auth: { strategy: "bearer", value: "wordy" },
};
const files: McpServerEntry = { transport: "stdio", command: "files" };

/** An agent server with these MCP servers, and another one that the user can go to. */
async function open(mcp_config: Record<string, McpServerEntry>) {
  const { backend } = await openTestAgentServer();
  await new SettingsClient(backend).updateSettings({ agent_settings_diff: { mcp_config } });
  const profiles = new AgentProfilesClient(backend);
  // Profile "a" refers to every server given here, so tests can see whether its references follow
  // a rename or a deletion.
  const mcp_server_refs = Object.keys(mcp_config);
  await profiles.saveAgentProfile("a", { agent_kind: "acp", acp_server: "codex", mcp_server_refs });

  // Armed by `loseNext` and used up by the first request whose line has the MCP settings path.
  // Other requests pass without using it up, and so does a repeated try.
  let lose: Loss | void = undefined;
  const relay = await openTestRelay(backend, ({ line }) => {
    const loss = line.includes("/api/settings/mcp/") ? lose : undefined;
    if (loss) lose = undefined;
    return loss;
  });
  // The other backend has the same connection data without the relay, and differs in its id. Going
  // there changes which backend is active, not which server would answer.
  setRegisteredBackends(() => [relay.backend, { ...backend, id: "other" }]);
  setActiveBackendSelection({ backendId: relay.backend.id, orgId: null });
  // Settings that an earlier test left in the cache would otherwise be taken for those of this
  // server.
  SettingsService.invalidateCache();
  const read = async () => (await SettingsService.readSettings()).mcp_config;
  return {
    read,
    // The cast hides `undefined`, so callers have to ask for a key that exists.
    find: async (key: string) =>
      flattenMcpConfig(await read()).find(({ id }) => id === key) as InstalledMcpServer,
    readRefs: async () => (await profiles.getAgentProfile("a")).profile.mcp_server_refs,
    loseNext: (loss: Loss) => {
      lose = loss;
    },
  };
}

test("an added server gets a free key and its verdict, also when an answer was lost", async () => {
  const { read, loseNext } = await open({ docs });
  const server = {
    id: "",
    name: "docs",
    type: "stdio",
    command: "x",
    env: { A: "wordy" },
  } as const;
  // Keeps the backend that is active now, which matters once the test switches to the other one.
  const tested: TestedMcpServer = {
    server,
    response: { ok: true, tools: ["a"] },
    environment: getActiveBackend(),
  };
  // Health is looked up by the server as it will be saved: "docs" is taken, so the free key is
  // "docs_1".
  const { result } = renderTestHook(() => ({
    add: useAddMcpServer(),
    health: useMcpServerHealth({ ...server, id: "docs_1", name: "docs_1" }),
  }));
  // The server stores the entry but its answer is lost. A repeated try then meets a 409, which the
  // hook accepts because the entry under "docs_1" matches what it sent.
  loseNext("answer");
  await result.current.add.mutateAsync(tested);
  const added = { transport: "stdio", command: "x", env: { A: MASK } };
  expect(await read()).toMatchObject({ docs: { url: "http://docs" }, docs_1: added });
  // Two keys and no third one: the repeated try has not stored the server again under another key.
  expect(Object.keys(await read())).toHaveLength(2);
  expect(result.current.health).toMatchObject({ status: "healthy", toolCount: 1 });

  // `tested` still names the backend that was active before, so saving is refused after the
  // switch, and the count below shows that nothing was written.
  setActiveBackendSelection({ backendId: "other", orgId: null });
  await expect(result.current.add.mutateAsync(tested)).rejects.toThrow(
    "CONVERSATION$START_ENVIRONMENT_CHANGED",
  );
  expect(Object.keys(await read())).toHaveLength(2);
});

test("a server of a marketplace is known at once", async () => {
  await open({ docs });
  const folder = await mkdtemp(join(tmpdir(), "marketplace-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const transport = { kind: "shttp", url: "https://wiki.example" };
  const connectionOptions = [{ id: "a", provider: "mcp", transport, auth: { strategy: "none" } }];
  // The marketplace is a plain folder whose catalog is this one file, with a single entry, "wiki".
  await writeFile(
    join(folder, "integrations.json"),
    JSON.stringify([{ id: "wiki", name: "Wiki", connectionOptions }]),
  );
  const environment = getActiveBackend();
  await new MarketplacesClient(environment.backend).addMarketplace({
    name: "acme",
    source: folder,
    ref: null,
    repo_path: null,
    trusted: true,
    token_secret: null,
  });

  // With a target the hook installs the entry through the marketplace and not through
  // `createMcpServer`.
  const target = { marketplace: "acme", name: "wiki" };
  const { mutateAsync: add } = renderTestHook(() => useAddMcpServer(target)).result.current;
  const server = { id: "", name: "wiki", type: "shttp", url: "https://wiki.example" } as const;
  await add({ server, response: { ok: true, tools: [] }, environment });
  // The install has gone past `SettingsService`, so "wiki" appears here only if the hook has
  // dropped the cached settings.
  const { mcp_config } = await SettingsService.getKnownSettings();
  expect(Object.keys(mcp_config)).toEqual(["docs", "wiki"]);
});

test("a server can be switched off and renamed, and agents know it by its new name", async () => {
  const { read, find, readRefs } = await open({ "my docs": docs, files });
  const { mutateAsync: update } = renderTestHook(useUpdateMcpServer).result.current;
  // The function form starts from the stored server and changes one field. The name stays, so the
  // key does too, and the server is patched in place.
  await update({ serverId: "my docs", server: (stored) => ({ ...stored, enabled: false }) });
  // The masked value shows that a credential is still stored after the patch.
  expect(await read()).toMatchObject({
    "my docs": { enabled: false, url: "http://docs", auth: { value: MASK } },
  });

  // A new name is turned into a key: "my files" becomes "my_files". The key "my docs" keeps its
  // space, since that server was not renamed.
  await update({ serverId: "files", server: { ...(await find("files")), name: "my files" } });
  expect(Object.keys(await read()).toSorted()).toEqual(["my docs", "my_files"]);
  expect((await readRefs())?.toSorted()).toEqual(["my docs", "my_files"]);

  const server = await find("my docs");
  // Reading gives only the mask, so the credential cannot be carried over to a new key.
  await expect(update({ serverId: "my docs", server: { ...server, name: "b" } })).rejects.toThrow(
    "Replace or clear the stored credential before renaming this MCP server.",
  );
  // The same server, credential included, gets a different error here, because a taken key is
  // checked before the patch for the rename is built.
  await expect(
    update({ serverId: "my docs", server: { ...server, name: "my_files" } }),
  ).rejects.toThrow('MCP server "my_files" already exists.');
  // `serverId` alone selects the stored server; the id inside `server` does not count.
  await expect(update({ serverId: "gone", server })).rejects.toThrow(
    'MCP server "gone" no longer exists.',
  );
});

test("a deleted server leaves the agents, too, also when an answer was lost", async () => {
  const { address: apiHost, waitForEvent } = await openTestAnalytics();
  // Telemetry needs its host and the consent before the removal, or the event expected at the end
  // would not be sent.
  configureTelemetry({ apiKey: "phc_test", apiHost });
  await setTelemetryConsent("granted");
  const { read, find, readRefs, loseNext } = await open({ docs, files });
  const { mutateAsync: remove } = renderTestHook(useDeleteMcpServer).result.current;
  const server = await find("docs");
  loseNext("answer");
  // The first call deletes the server although its answer is lost. The second finds it gone, and
  // both have to resolve.
  await remove(server);
  await remove(server);
  expect(Object.keys(await read())).toEqual(["files"]);
  expect(await readRefs()).toEqual(["files"]);

  const event = "mcp_config_updated";
  // Only `files` is left, which makes one stdio server. The deleted one used http, so it would not
  // have counted as sse either.
  const properties = { has_mcp_config: true, sse_servers_count: 0, stdio_servers_count: 1 };
  // The hook does not wait for its report to analytics, so the test has to wait for the event.
  expect(await waitForEvent(event)).toContainEqual(
    expect.objectContaining({ event, properties: expect.objectContaining(properties) }),
  );
});

test("what was typed for a server becomes secrets, too", async () => {
  await open({});
  const save = renderTestHook(useSaveFieldsAsSecrets).result.current;
  await save(getActiveBackend(), [{ name: "A", description: "The A", value: "a" }]);
  // The list of secrets gives names and descriptions without the values.
  expect(await SecretsService.getSecretsOrThrow()).toEqual([{ name: "A", description: "The A" }]);
});
