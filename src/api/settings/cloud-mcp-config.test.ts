// @vitest-environment jsdom
import { expect, test } from "vitest";
import { setActiveBackendSelection } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { headersFromMcpAuth } from "./cloud-mcp-config.ts";
import { SettingsService } from "./settings-service.ts";

/**
 * What a read shows in place of a stored header or environment value: the key "k" of docs comes
 * back as this.
 */
const MASK = "**********";
const SETTINGS_PATH = "/api/v1/settings";

// Null means that the credential is incomplete or its strategy unknown, an empty object that there
// is nothing to send. The second basic case needs UTF-8: "ä:€" becomes the bytes c3 a4 3a e2 82
// ac, while btoa alone would throw on "€". In the header case B is dropped because its value is no
// string.
test.each<[auth: Record<string, unknown>, headers: unknown]>([
  [{ strategy: "none" }, {}],
  [{ strategy: "api_key", value: "k" }, { Authorization: "Bearer k" }],
  [{ strategy: "api_key", value: "k", header_name: "X-Key" }, { "X-Key": "k" }],
  [{ strategy: "api_key", value: "" }, null],
  [{ strategy: "bearer", value: "t" }, { Authorization: "Bearer t" }],
  [{ strategy: "bearer" }, null],
  [{ strategy: "basic", username: "a", password: "" }, { Authorization: "Basic YTo=" }],
  [{ strategy: "basic", username: "ä", password: "€" }, { Authorization: "Basic w6Q64oKs" }],
  [{ strategy: "basic", username: "a" }, null],
  [{ strategy: "header", headers: { A: "1", B: 2 } }, { A: "1" }],
  [{ strategy: "oauth2", state: { tokens: { access_token: "t" } } }, { Authorization: "Bearer t" }],
  [{ strategy: "oauth2" }, null],
  [{ strategy: "magic" }, null],
])("%j travels as %j", (auth, headers) => {
  expect(headersFromMcpAuth(auth)).toEqual(headers);
});

/** A cloud with two servers, one of which has a key in a header of its own. */
async function openCloudWithServers() {
  const cloud = await openTestCloud({ orgId: "org-1" });
  const { backend, planAnswer, getRequests } = cloud;
  const auth = { strategy: "api_key", value: "k", header_name: "X-Key" } as const;
  // At the same time: each must find what the other has added.
  await Promise.all([
    SettingsService.createMcpServer("docs", { transport: "http", url: "https://docs", auth }),
    SettingsService.createMcpServer("files", { transport: "stdio", command: "x", env: { A: "1" } }),
  ]);
  return {
    readServers: async () => (await SettingsService.readSettings()).mcp_config,
    selectOrganization: (orgId: string) =>
      setActiveBackendSelection({ backendId: backend.id, orgId }),
    // Each planned answer serves one request, so a test plans as many as there are attempts to
    // fail.
    refuseRead: (status: number, body?: unknown) => planAnswer("GET", SETTINGS_PATH, status, body),
    refuseSave: (status: number) => planAnswer("POST", SETTINGS_PATH, status),
    getSaves: async () => (await getRequests()).filter(({ method }) => method === "POST"),
  };
}

/**
 * The api_key credential is expected as a header, with no auth field left.
 */
const docs = { transport: "http", url: "https://docs", headers: { "X-Key": MASK } };
const files = { transport: "stdio", command: "x", env: { A: MASK } };

test("each change of a cloud's servers leaves the others as they are", async () => {
  const { readServers } = await openCloudWithServers();
  expect(await readServers()).toEqual({ docs, files });

  const auth = { strategy: "bearer", value: "t" };
  await SettingsService.patchMcpServer("docs", { auth });
  // X-Key must be gone. The conversion sets the stored header names to null before it adds
  // Authorization; without that, the old key would stay beside the new token.
  const bearer = { ...docs, headers: { Authorization: MASK } };
  expect(await readServers()).toEqual({ docs: bearer, files });

  // The null makes this a change that the cloud merges itself, so files survives without being
  // sent. The headers of docs are emptied for the copy, else the mask would be stored as a real
  // X-Key.
  await SettingsService.patchMcpConfig({ docs: null, manual: { ...docs, headers: {}, auth } });
  expect(await readServers()).toEqual({ files, manual: bearer });
  // This patch has no null at its top level, only inside the server, so the whole list is read and
  // sent back. The cleared auth turns into cleared headers, since that is where the token is kept.
  await SettingsService.patchMcpServer("manual", { auth: null });
  await SettingsService.deleteMcpServer("files");
  const { headers: _, ...bare } = docs;
  expect(await readServers()).toEqual({ manual: bare });
});

test("servers that can't be read are not replaced", async () => {
  const { readServers, refuseRead } = await openCloudWithServers();
  const change = () => SettingsService.patchMcpServer("docs", { enabled: false });
  // One answer is enough: a 403 is not tried again. If it were, the next read would succeed and
  // the change would go through.
  await refuseRead(403);
  await expect(change()).rejects.toMatchObject({ status: 403 });

  // One for each attempt.
  await refuseRead(200, "<html>Sign in to this network</html>");
  await refuseRead(200, { detail: "Try again later" });
  await refuseRead(200, { agent_settings: { mcp_config: ["docs", "files"] } });
  // All three answers have status 200, yet none holds a map of servers: a page of text, an object
  // without settings, and an array.
  await expect(change()).rejects.toThrow("The cloud's list of MCP servers could not be read.");
  // Had one of them passed for an empty list, docs alone would have been sent as the whole new
  // list and files would be lost.
  expect(await readServers()).toEqual({ docs, files });
});

test("a server that another window has added meanwhile is not mixed with a new one", async () => {
  const { readServers } = await openCloudWithServers();
  const added = SettingsService.createMcpServer("docs", { transport: "stdio", command: "x" });
  await expect(added).rejects.toThrow('MCP server "docs" already exists.');
  expect(await readServers()).toEqual({ docs, files });
});

test("a change stays with the organisation that it was made in", async () => {
  const { readServers, selectOrganization, refuseSave, getSaves } = await openCloudWithServers();
  const change = SettingsService.patchMcpServer("docs", { enabled: false });
  // Happens while the list of org-1 is being read. The environment is checked after that and
  // before the save, so the change fails with nothing sent.
  selectOrganization("org-2");
  await expect(change).rejects.toThrow("CONVERSATION$START_ENVIRONMENT_CHANGED");
  expect(await readServers()).toEqual({});
  selectOrganization("org-1");
  expect(await readServers()).toEqual({ docs, files });

  // Makes the first save fail in a way that is tried again, so that the second attempt starts when
  // org-2 is already selected.
  await refuseSave(503);
  // Without servers there is no list to build and no check of the environment: this save is not
  // refused but carried through in org-1.
  const save = SettingsService.saveSettings({ language: "de" });
  selectOrganization("org-2");
  await save;
  // The last two are the refused save and its repetition; the earlier ones come from adding the
  // servers.
  const organizations = (await getSaves()).slice(-2).map(({ headers }) => headers["x-org-id"]);
  expect(organizations).toEqual(["org-1", "org-1"]);
});
