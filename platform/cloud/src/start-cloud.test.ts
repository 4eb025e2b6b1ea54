/*
 * Starts a cloud for each test and checks over HTTP what its clients get to see, from sign-in and
 * organisations to settings, MCP servers, repositories and apps. Each test has its own cloud with
 * its own memory, so none depends on what another has stored. Requests with an API key go through
 * ask, changes to the cloud's state through control, and refusal gives the part of a client error
 * that is compared.
 */
import { setTimeout as sleep } from "node:timers/promises";
import {
  CloudClient,
  type McpOAuthStartResponse,
  type McpOAuthStatus,
  pollForToken,
  startDeviceFlow,
} from "@velquin/agent-server-client";
import { afterEach, beforeEach, expect, onTestFinished, test } from "vitest";
import { startRehearsalServer } from "../../agent-server/src/mcp/start-rehearsal-server.ts";
import { startCloud } from "./start-cloud.ts";

/**
 * Errors still reach the console, so that an unexpected failure shows in the output of the tests.
 */
const silent = { info() {}, warn() {}, error: console.error };
let cloud: Awaited<ReturnType<typeof startCloud>>;

beforeEach(async () => {
  // Port 0 lets the system choose a free port, so requests go to cloud.address. The public address
  // differs from it, which shows what a link was built from. The key "personal" is bound to org-1,
  // while "legacy" is bound to none and may act for several. Without isControlled the routes
  // behind control would be absent.
  cloud = await startCloud({
    port: 0,
    publicUrl: "https://cloud.example",
    keys: new Map([
      ["personal", "org-1"],
      ["legacy", null],
    ]),
    runtime: { host: "http://127.0.0.1:1", apiKey: "" },
    webUrl: null,
    isControlled: true,
    log: silent,
  });
});
afterEach(() => cloud.close());

/** By way of the cloud's own proxy route, as a page that it serves would. */
const ask = (apiKey: string, path: string, request: Record<string, unknown> = {}) =>
  new CloudClient({ host: cloud.address, apiKey, orgId: null, timeout: 5000 }).request({
    method: "GET",
    path,
    ...request,
  });
/**
 * fetch resolves for error statuses too, so a refused change shows only in the expectations that
 * follow.
 */
const control = (method: string, path: string, body: unknown) =>
  fetch(`${cloud.address}/__stand-in/${path}`, { method, body: JSON.stringify(body) });
const refusal = (status: number, detail: string) => ({ status, response: { detail } });

test("signs a device in once its user has approved it", async () => {
  // The device routes accept any origin, unlike the cloud's other routes, and this header puts
  // that to the test.
  const page = { headers: { Origin: "https://page.example" } };
  const device = await startDeviceFlow(cloud.address, page);
  expect(device.verification_uri_complete).toBe(
    `https://cloud.example/oauth/device/verify?user_code=${device.user_code}`,
  );
  // Sends the code in lower case, since users may type it so and it must still be found.
  const approve = (cookie: string) =>
    fetch(`${cloud.address}/oauth/device/verify-authenticated`, {
      method: "POST",
      headers: { cookie },
      body: new URLSearchParams({ user_code: device.user_code.toLowerCase() }),
    });
  // A made-up session is refused and must not use the code up, as the same one is approved later.
  expect((await approve("vq_cloud_session=guessed")).status).toBe(401);

  let polls = 0;
  // The first call returns without approving, so the poll between the two calls finds the sign-in
  // still pending. The second call signs in and approves, and the count stays at 2 because the
  // next poll gets the token.
  const waitThenApprove = async () => {
    polls += 1;
    if (polls < 2) return;
    // The parameter decodes to //elsewhere.example, which a browser would take for another host,
    // so the cloud must send the user to / instead. Without the manual redirect, fetch would
    // follow it and the location could not be read.
    const login = await fetch(`${cloud.address}/login?returnTo=%2F%2Felsewhere.example`, {
      method: "POST",
      redirect: "manual",
    });
    expect(login.headers.get("location")).toBe("/");
    const [cookie = ""] = login.headers.getSetCookie();
    // Cuts off the attributes after the first semicolon, as a Cookie header carries only the name
    // and the value.
    expect((await approve(cookie.replace(/;.*/, ""))).status).toBe(200);
  };
  const { device_code } = device;
  const { access_token } = await pollForToken(cloud.address, device_code, page, waitThenApprove);
  expect(polls).toBe(2);
  expect(await ask(access_token, "/api/keys/current")).toMatchObject({ org_id: "org-1" });
  // A device code gives its token once; a second try must end as expired.
  await expect(
    pollForToken(cloud.address, device_code, page, async () => {}),
  ).rejects.toMatchObject({ code: "expired_token" });
});

test("lets a suspended organisation do nothing but be left", async () => {
  // The key "legacy" belongs to no organisation, so this header says which one is meant.
  const inTeam = { headers: { "X-Org-Id": "org-2" } };
  // Shows that org-2 answers before the change, so that the refusal below can be put down to the
  // suspension.
  expect(await ask("legacy", "/api/v1/settings", inTeam)).toHaveProperty("agent_settings");
  await control("PATCH", "state", {
    organizations: [
      { id: "org-1", name: "Mine", is_personal: true },
      { id: "org-2", name: "Team", is_personal: false, is_suspended: true },
    ],
  });
  await expect(ask("legacy", "/api/v1/settings", inTeam)).rejects.toMatchObject(
    refusal(403, "Organization is suspended"),
  );
  // Here the path names the organisation and no header does; the suspension must hold this way,
  // too.
  await expect(ask("legacy", "/api/organizations/org-2/profiles")).rejects.toMatchObject(
    refusal(403, "Organization is suspended"),
  );
  expect(await ask("legacy", "/api/v1/settings")).toHaveProperty("agent_settings");
  // The list must answer even under the suspended organisation, or a page could not offer the way
  // to another.
  expect(await ask("legacy", "/api/organizations", inTeam)).toMatchObject({
    items: [{ id: "org-1" }, { id: "org-2" }],
  });

  // A key bound to org-1 cannot switch by header. org-2 is still suspended, so this also shows
  // that the key is checked first.
  await expect(ask("personal", "/api/v1/settings", inTeam)).rejects.toMatchObject(
    refusal(403, "API key does not belong to this organization"),
  );
  // No such key was given to the cloud at the start.
  await expect(ask("revoked", "/api/organizations")).rejects.toMatchObject(
    refusal(401, "Not authenticated"),
  );
});

test("keeps the MCP servers and profiles of an organisation, and shows no secret", async () => {
  // The language travels beside the diff, so each save also covers an app preference.
  const save = (mcp_config: unknown) =>
    ask("personal", "/api/v1/settings", {
      method: "POST",
      body: { language: "de", agent_settings_diff: { mcp_config } },
    });
  const read = () => ask("personal", "/api/v1/settings");
  const server = { transport: "http", url: "https://a.example" };
  // Both what a read shows in place of the secret and what a page sends back when it saves the
  // list.
  const masked = { ...server, headers: { Authorization: "**********" } };

  // Server b is there only to vanish with the next save, which names a alone.
  await save({ a: { ...server, headers: { Authorization: "Bearer secret" } }, b: server });
  expect(await read()).toMatchObject({
    language: "de",
    agent_settings: { mcp_config: { a: masked } },
  });
  // Without a null it is the whole list; what is masked stays as it was.
  await save({ a: masked });
  // toHaveProperty compares the whole value, so a leftover b would fail here, while toMatchObject
  // would overlook it.
  expect(await read()).toHaveProperty("agent_settings.mcp_config", { a: masked });
  await save({ a: null });
  expect(await read()).toHaveProperty("agent_settings.mcp_config", {});

  const profiles = "/api/organizations/org-1/profiles";
  const llm = { model: "velquin/glm-5.2", api_key: "secret" };
  const saveProfile = (config: unknown) =>
    ask("personal", `${profiles}/mine`, {
      method: "POST",
      body: { llm: config, include_secrets: true },
    });
  await saveProfile(llm);
  // Nobody can send back what nobody is shown.
  await saveProfile({ model: llm.model });
  // api_key_set must still be true although the second save left the key out, which shows that the
  // first key was kept.
  const shown = { name: "mine", llm: { model: llm.model, api_key: null }, api_key_set: true };
  // Even a request for encrypted secrets must get null for the key.
  const exposing = { headers: { "X-Expose-Secrets": "encrypted" } };
  expect(await ask("personal", `${profiles}/mine`, exposing)).toEqual(shown);
});

test("signs members in to MCP servers, and tries those out that it has saved", async () => {
  const { url, close } = await startRehearsalServer(["--sign-in", "--token-seconds", "1"]);
  // Registered before the first expectation, so the server is closed even if the test fails.
  onTestFinished(close);
  const post = (path: string, body: unknown) => ask("personal", path, { method: "POST", body });
  const auth = { strategy: "oauth2" };
  const tryOut = (server: object) =>
    post("/api/v1/mcp/test", { name: "a", server: { type: "http", url, ...server } });
  // Nobody has signed in yet, so the failure must be told apart as one of authorization.
  expect(await tryOut({ auth })).toMatchObject({ ok: false, error_kind: "authorization" });

  const server = { type: "http", url, auth };
  const started = (await post("/api/v1/mcp/oauth/start", { server })) as McpOAuthStartResponse;
  // Plays the user who agrees in the browser. It is awaited, so that the answer is given before
  // the status is read.
  await fetch(`${started.authorization_url}&answer=allow`);
  const status = await ask("personal", `/api/v1/mcp/oauth/status/${started.job_id}`);
  // The state of the sign-in travels through the client: it comes from the status of the job and
  // is saved as part of the server's auth.
  const { oauth_state: state } = status as McpOAuthStatus;
  const mcp_config = { a: { transport: "http", url, auth: { ...auth, state } } };
  await post("/api/v1/settings", { agent_settings_diff: { mcp_config } });
  // Outlasts the token of one second, so the next try needs more than the token first issued.
  await sleep(1100);
  // A masked header and no auth, as a page may send back what it was shown. The try can succeed
  // only with what the cloud has saved for the server.
  const shown = { headers: { Authorization: "Bearer **********" } };
  expect(await tryOut(shown)).toMatchObject({ ok: true });
  // A stdio server would mean running a command on the cloud, so it is refused before any try.
  const program = post("/api/v1/mcp/test", { server: { type: "stdio", command: "ls" } });
  await expect(program).rejects.toMatchObject({ status: 400 });
});

test("lists repositories, their owners and their branches page by page", async () => {
  const git = (path: string) => ask("personal", `/api/v1/git/${path}`);
  const website = { full_name: "velquin-samples/website", main_branch: "main", is_public: true };
  // With a limit of 1 the two repositories fall on two pages, and the second is asked for by the
  // id that the first one gave.
  const search = "repositories/search?provider=github&limit=1";
  expect(await git(search)).toMatchObject({ items: [website], next_page_id: "2" });
  const service = { items: [{ full_name: "mock-team/service" }], next_page_id: null };
  expect(await git(`${search}&page_id=2`)).toMatchObject(service);
  // Upper case must find the repository in lower case, and the match alone must fill the page,
  // with none after it.
  expect(await git(`${search}&query=SERV`)).toMatchObject(service);
  expect(await git(`${search}&installation_id=mock-team`)).toMatchObject(service);

  const owners = await git("installations/search?provider=github&limit=100");
  expect(owners).toEqual({ items: ["velquin-samples", "mock-team"], next_page_id: null });
  const of = `provider=github&repository=${encodeURIComponent(website.full_name)}`;
  const branches = await git(`branches/search?${of}&limit=2&query=`);
  // The id of the next page is a text here and not a page number, so a client has to send it back
  // as it got it.
  expect(branches).toEqual({
    items: [{ name: "main" }, { name: "redesign" }],
    next_page_id: "fix/menu",
  });
  expect(await git(`repositories/details?${of}`)).toEqual({ main_branch: "main" });
  const unknown = git("repositories/details?provider=gitlab&repository=a/b");
  await expect(unknown).rejects.toMatchObject(refusal(404, "Repository not found"));
});

test("keeps the apps of each organisation", async () => {
  // "legacy" is bound to no organisation, so one key can ask for org-1 and org-2 in turn.
  const send = (method: string, path: string, body?: unknown, organization = "org-1") =>
    ask("legacy", `/api/organizations/${organization}/tavrel-extensions/${path}`, { method, body });
  const wanted = { source: "github:Velquin/extensions", repo_path: "apps/demo-page" };
  expect(await send("POST", "install", wanted)).toMatchObject({
    name: "demo-page",
    enabled: false,
  });
  // A second install must fail and not replace the first.
  await expect(send("POST", "install", wanted)).rejects.toMatchObject({ status: 409 });
  await send("PATCH", "installed/demo-page", { enabled: true });
  expect(await send("GET", "installed")).toMatchObject({ tavrel_extensions: [{ enabled: true }] });
  // The app of org-1 must not show up in another organisation.
  expect(await send("GET", "installed", undefined, "org-2")).toEqual({ tavrel_extensions: [] });
  expect(await send("GET", "installed/demo-page/bundle")).toContain("export function activate");
  await send("DELETE", "installed/demo-page");
  expect(await send("GET", "installed")).toEqual({ tavrel_extensions: [] });
});
