/*
 * Drives the app routes of a test server over HTTP, from install to removal, with small apps
 * written into a temporary folder. openServer gives a test its server, that folder and short
 * calls; the test writes files, installs from the folder, and checks the answers or what lies on
 * disk. As the folder stays the same within a test, writing again and installing with force makes
 * an update. Two tests run a real Node program.
 */
import { mkdir, mkdtemp, readdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import {
  AgentServerClient,
  AppBackendClient,
  type AppBackendSession,
  type TavrelExtension,
} from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { eventually, openTestServer } from "../open-test-server.ts";

/** Answers with the secrets that it has, and with what the browser has sent. */
const SERVER = `
  import { createServer } from "node:http";
  console.log("x".repeat(1e7));
  createServer((request, response) => {
    response.writeHead(200, { "Set-Cookie": "vq_workspace_session=mine", "Clear-Site-Data": "*" });
    response.end(JSON.stringify({ url: request.url, headers: request.headers, env: process.env }));
  }).listen(process.env.TAVREL_APP_SOCKET);`;

/**
 * Has no backend, so an app made from it runs no program until a test adds one.
 */
const MANIFEST = {
  schema_version: 1,
  name: "notes",
  version: "1.0.0",
  entrypoint: "main.js",
  contributes: { pages: [{ id: "list", title: "Notes", path: "/list" }] },
};
/**
 * COPY is asked for just like TOKEN, but one test saves the server's own API key under that name,
 * to show that asking is not enough.
 */
const BACKEND = { command: ["node", "server.mjs"], secret_refs: ["TOKEN", "COPY"] };

async function openServer() {
  const server = await openTestServer();
  const options = { host: server.host, apiKey: "the key" };
  const client = new AgentServerClient(options);
  const base = "/api/tavrel-extensions";
  const folder = await mkdtemp(join(server.directory, "source-"));
  return {
    ...server,
    ...client.tavrelExtensions,
    views: new AppBackendClient({ ...options, appBackendIngressUrl: "" }),
    folder,
    /** Writes the app's files, and gives the folder. */
    write: async (manifest: object, files: Record<string, string> = {}) => {
      // Later keys win, so a test can replace main.js by naming it. Files of an earlier write stay
      // in the folder unless they are named again.
      const all = { "manifest.json": JSON.stringify(manifest), "main.js": "export {}", ...files };
      for (const [path, text] of Object.entries(all)) {
        await mkdir(dirname(join(folder, path)), { recursive: true });
        await writeFile(join(folder, path), text);
      }
    },
    install: (request: object = {}) =>
      client.post<TavrelExtension>(`${base}/install`, { source: folder, ...request }),
    list: async () =>
      (await client.get<{ tavrel_extensions: TavrelExtension[] }>(`${base}/installed`))
        .tavrel_extensions,
    // Goes through ask, whose answer carries status and headers, so that a 404 can be read instead
    // of caught.
    get: (path: string) => server.ask("GET", `${base}/installed/${path}`),
    remove: (name: string) => client.delete(`${base}/installed/${name}`),
  };
}
const refusal = (status: number, detail: string) => ({
  status,
  response: { detail: expect.stringContaining(detail) },
});

test("an app stays off until its user has seen what has come in", async () => {
  const { write, install, list, setEnabled, get, remove, directory } = await openServer();
  await write({ ...MANIFEST, icon: "icon.svg" }, { "icon.svg": "<svg onload='alert()'/>" });
  expect(await install()).toMatchObject({ name: "notes", enabled: false, resolved_ref: null });
  await expect(install()).rejects.toMatchObject(refusal(409, "'notes' is already installed."));
  await setEnabled("notes", true);
  // The stored manifest also has the icon, which toMatchObject lets pass as an extra key.
  expect(await list()).toMatchObject([{ enabled: true, manifest: MANIFEST }]);

  // Nothing in the folder has changed, so the digest is the same and the app stays enabled.
  expect(await install({ force: true })).toMatchObject({ enabled: true });
  const icon = await get("notes/icon");
  expect(icon.headers.get("content-security-policy")).toContain("default-src 'none'");
  // Name and version stay the same, but other files make another digest, and that alone switches
  // the app off.
  await write(MANIFEST, { "main.js": "export const version = 2" });
  expect(await install({ force: true })).toMatchObject({ enabled: false });
  expect(await (await get("notes/bundle")).text()).toContain("version = 2");

  await remove("notes");
  // The folders of all three installs have to be gone, with only the list left.
  expect(await readdir(join(directory, ".velquin/installed_apps"))).toEqual(["installed.json"]);
  expect((await get("notes/bundle")).status).toBe(404);
});

test.each<[string, object, string]>([
  ["a name that leads elsewhere", { name: "../../x" }, "small letters"],
  ["a module outside of it", { entrypoint: "/etc/passwd" }, "outside"],
  ["no module", { entrypoint: "missing.js" }, "does not exist"],
  [
    "the key to this server",
    { backend: { ...BACKEND, secret_refs: ["VELQUIN_AUTOMATION_API_KEY"] } },
    "no app gets",
  ],
])("refuses an app with %s", async (_what, changes, reason) => {
  const { write, install, list } = await openServer();
  await write({ ...MANIFEST, ...changes });
  await expect(install()).rejects.toMatchObject({
    response: { detail: expect.stringContaining(reason) },
  });
  // A refused install must not leave an entry behind.
  expect(await list()).toEqual([]);
});

test("a program runs only with the user's word for this install, and gets what he grants", async () => {
  const server = await openServer();
  const { write, install, setEnabled, getBackendStatus, views, list } = server;
  const saveSecret = (name: string, value = `my ${name}`) =>
    server.ask("PUT", "/api/settings/secrets", { body: JSON.stringify({ name, value }) });
  await saveSecret("TOKEN");
  await saveSecret("OTHER");
  await saveSecret("COPY", "the key");
  await write({ ...MANIFEST, backend: BACKEND }, { "server.mjs": SERVER });
  await install();
  // Read before the user agrees, since consent has to quote the revision of the install that it is
  // for.
  const { revision, state } = await getBackendStatus("notes");
  expect(state).toBe("stopped");
  const agree = (secret_refs: string[]) =>
    setEnabled("notes", true, { revision: revision ?? "", secret_refs });
  // Refused in turn: no consent at all, a saved secret that the manifest doesn't ask for, and one
  // that it asks for but whose value is the server's key.
  await expect(setEnabled("notes", true)).rejects.toMatchObject({ status: 422 });
  await expect(agree(["OTHER"])).rejects.toMatchObject({ status: 422 });
  await expect(agree(["COPY"])).rejects.toMatchObject({ status: 422 });
  // The refused attempts have stored nothing, so the app is still off and gets no view.
  await expect(views.createAppBackendSession("notes")).rejects.toMatchObject({ status: 409 });
  await agree(["TOKEN"]);

  const session = await views.createAppBackendSession("notes");
  const ask = (path: string, from: AppBackendSession = session) =>
    fetch(new URL(path, from.ingress_url), {
      headers: { cookie: "vq_workspace_session=the page's" },
    });
  // The path is resolved against the session's address, yet the program has to see it from its own
  // root, as /list?all.
  const answer = await ask("list?all");
  const { url, headers, env } = await answer.json();
  expect(url).toBe("/list?all");
  expect(env).toMatchObject({ TOKEN: "my TOKEN" });
  // The program reports all that has reached it: neither the page's cookie, nor the server's key,
  // nor a secret that was not granted may be in it.
  expect(JSON.stringify({ headers, env })).not.toMatch(/the page's|the key|my OTHER/);
  // Null only if both headers are missing, as ?? goes on to the second when the first is null.
  expect(answer.headers.get("set-cookie") ?? answer.headers.get("clear-site-data")).toBeNull();
  expect(answer.headers.get("content-security-policy")).toMatch(/^sandbox (?!.*allow-same-origin)/);

  // The program may have answered and hung up before the request has come to its end.
  for (let index = 0; index < 20; index += 1) {
    // The program answers without reading the body, so the answer can overtake the request. Twenty
    // rounds give that a chance to happen.
    const sent = await fetch(session.ingress_url, { method: "POST", body: "Anna" });
    expect(sent.status).toBe(200);
    await sent.arrayBuffer();
  }

  // A second client stands for another window. Ending the session of the first must leave this one
  // working.
  const otherWindow = new AppBackendClient({
    host: server.host,
    apiKey: "the key",
    appBackendIngressUrl: "",
  });
  const otherSession = await otherWindow.createAppBackendSession("notes");
  await views.revokeAppBackendSession("notes");
  expect((await ask("")).status).toBe(404);
  expect((await ask("", otherSession)).status).toBe(200);

  expect(await server.revokeBackendSecrets("notes")).toMatchObject({
    state: "stopped",
    secret_refs: [],
  });
  expect(await list()).toMatchObject([{ enabled: false }]);
  // The files are the same, but the new install has a revision of its own, so consent that quotes
  // the old one is refused with a 409.
  await install({ force: true });
  await expect(agree(["TOKEN"])).rejects.toMatchObject({ status: 409 });
});

test("a program that has ended says why, and comes back with the next view or server", async () => {
  const { write, install, setEnabled, getBackendStatus, views, directory } = await openServer();
  // The first run leaves a file and fails; a later run finds the file and goes on to the server
  // code that follows.
  const failsOnce = `
    import { existsSync, writeFileSync } from "node:fs";
    if (!existsSync("tried")) {
      writeFileSync("tried", "");
      throw new Error("There is no database.");
    }`;
  const backend = { command: ["node", "server.mjs"] };
  await write({ ...MANIFEST, backend }, { "server.mjs": `${failsOnce}${SERVER}` });
  await install();
  const { revision } = await getBackendStatus("notes");
  await setEnabled("notes", true, { revision: revision ?? "", secret_refs: [] });
  // Enabling doesn't wait for the program to fail, so the state has to be polled.
  await eventually(async () =>
    expect((await getBackendStatus("notes")).state).toContain("There is no database."),
  );
  // Opening a view wakes the ended program before it answers, so the next line needs no polling.
  await views.createAppBackendSession("notes");
  expect((await getBackendStatus("notes")).state).toBe("running");

  // A second server over the same directory has to start the program from the stored list, without
  // a view being opened.
  const next = await openTestServer({ directory });
  await eventually(async () => {
    const status = await next.ask("GET", "/api/tavrel-extensions/installed/notes/backend");
    expect(await status.json()).toMatchObject({ state: "running" });
  });
});
