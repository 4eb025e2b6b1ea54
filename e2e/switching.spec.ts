/*
 * Checks what happens when a user moves between backends: the stack's own, further agent servers
 * and a cloud. A fixture starts the agent servers and clears them away, register adds them to the
 * page's storage, and switchTo picks one. The first journey records where requests go and shows
 * that messages and keys reach just the servers they belong to, with two pages busy at once. The
 * second makes backends fail in different ways and checks what the page says of them while others
 * still work.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type BrowserContext, expect, type Page } from "@playwright/test";
import { chooseRehearsal } from "../platform/agent-server/src/choose-rehearsal.ts";
import { startServer } from "../platform/agent-server/src/start-server.ts";
import { savePreferences, settleIn } from "./save-preferences.ts";
import { test as base } from "./stack.ts";
import { CLOUD_KEY, startCloudBeside } from "./start-cloud-beside.ts";

const LOG = { info() {}, warn() {}, error: console.error };

type AgentServer = { address: string; sessionApiKey: string; close: () => Promise<void> };
type Fixtures = {
  /** Starts another machine's agent server, whose user has a model and was asked everything. */
  startAgentServer: (sessionApiKey: string) => Promise<AgentServer>;
};

const test = base.extend<Fixtures>({
  // eslint-disable-next-line no-empty-pattern -- Playwright reads the names of the fixtures from this pattern.
  startAgentServer: async ({}, provide) => {
    const cleanUps: (() => Promise<void>)[] = [];
    // provide returns when the test is over, so what follows it is the tear-down. The test gets a
    // function, which it may call for as many servers as it needs.
    await provide(async (sessionApiKey) => {
      const home = await mkdtemp(join(tmpdir(), "tavrel-switching-"));
      const environment = {
        HOME: home,
        VQ_SECRET_KEY: "secret",
        VQ_SESSION_API_KEYS_0: sessionApiKey,
        VQ_STAND_IN_CONTROL: "1",
      };
      // Port 0 lets the system choose a free port, so several servers can run side by side. The
      // real address is known only from the result.
      const server = await startServer({ host: "127.0.0.1", port: 0, environment, log: LOG });
      const { address } = server;
      let closing: Promise<void> | undefined;
      // A test may close its server early, and the clean-up closes it again. Both get the same
      // promise, so server.close runs once.
      const close = () => (closing ??= server.close());
      // Noted before the model and the preferences are set, so that a failure there still gets the
      // server closed and its home removed.
      cleanUps.push(async () => {
        await close();
        await rm(home, { recursive: true, force: true, maxRetries: 5 });
      });
      await chooseRehearsal({ host: address, apiKey: sessionApiKey });
      await savePreferences({ address, sessionApiKey }, { user_consents_to_analytics: false });
      return { address, sessionApiKey, close };
    });
    for (const cleanUp of cleanUps) await cleanUp();
  },
});

/**
 * The given agent server runs the cloud's conversations. Consent and a model are stored under the
 * cloud's key before any page uses it.
 */
async function openCloud(runtime: AgentServer) {
  const cloud = await startCloudBeside(runtime);
  await fetch(`${cloud.address}/api/v1/settings`, {
    method: "POST",
    headers: { Authorization: `Bearer ${CLOUD_KEY}`, "Content-Type": "application/json" },
    body: JSON.stringify({
      user_consents_to_analytics: false,
      agent_settings_diff: { llm: { model: "rehearsal/rehearsal", api_key: "any" } },
    }),
  });
  return cloud;
}

type Backend = { id: string; name: string; host: string; apiKey: string; kind: "local" | "cloud" };

/** As if the user had added them: the machine that serves the page is there already. */
async function register(page: Page, backends: Backend[]) {
  // Storage belongs to an origin, so the page has to be open before it can be written. The visible
  // selector is the sign that the app has started.
  await page.goto("/");
  await expect(page.getByTestId("backend-selector")).toBeVisible();
  await page.evaluate((added) => {
    // The app's own entry must be there already: a missing list would parse to null, which cannot
    // be spread. The new backends go after it.
    const stored = JSON.parse(String(localStorage.getItem("velquin-backends")));
    localStorage.setItem("velquin-backends", JSON.stringify([...stored, ...added]));
    // The button of the collapsed sidebar tells when a switch is done.
    localStorage.setItem("velquin-sidebar", JSON.stringify({ state: { collapsed: true } }));
  }, backends);
}

async function switchTo(page: Page, name: string) {
  const button = page.getByTestId("rail-backend-button");
  await button.hover();
  await page.getByRole("option", { name }).click();
  // Waiting for the new name keeps the caller from acting while the former backend is still the
  // active one.
  await expect(button).toHaveAttribute("aria-description", name);
}

/** All that the pages send, by the server that it is meant for. */
function watchRequests(context: BrowserContext) {
  const sent: { to: string; text: string }[] = [];
  const note = (address: string, text: string) => {
    // Turns ws into http and wss into https, so that sockets and ordinary requests to one server
    // count under the same origin.
    const { origin } = new URL(address.replace(/^ws/, "http"));
    // A proxied request is counted for the host named in its body, not for the server that passes
    // it on.
    const isProxied = address.endsWith("/api/cloud-proxy");
    sent.push({ to: isProxied ? JSON.parse(text).host : origin, text });
  };
  context.on("request", (request) => {
    const key = request.headers()["x-session-api-key"] ?? "";
    const body = request.postDataBuffer()?.toString() ?? "";
    // A proxied body must stay plain JSON, because note parses it. Otherwise the key goes in front
    // of the body, so that one search covers both.
    if (request.url().endsWith("/api/cloud-proxy")) note(request.url(), body);
    else note(request.url(), key + body);
  });
  // Sockets are watched from the moment a page opens, so watchRequests has to be called before the
  // pages are made.
  context.on("page", (page) =>
    page.on("websocket", (socket) =>
      socket.on("framesent", ({ payload }) => note(socket.url(), String(payload))),
    ),
  );
  // Gives a search over what was sent so far. Each receiver is listed once, in the order in which
  // it first got the text.
  return (text: string) => [
    ...new Set(sent.filter((request) => request.text.includes(text)).map(({ to }) => to)),
  ];
}

test("whatever the user is doing when they go to another backend, nothing follows them there", async ({
  context,
  stack,
  startAgentServer,
  pageErrors,
}) => {
  // Only the machine that serves the page has an automation backend.
  pageErrors.expect(/ 404 .*\/api\/(automation|cloud-proxy)/);
  const findReceivers = watchRequests(context);
  const beta = await startAgentServer("beta-key");
  const runtime = await startAgentServer("runtime-key");
  const cloud = await openCloud(runtime);
  const [first, second] = [await context.newPage(), await context.newPage()];
  await settleIn(stack, first);
  // Both pages share the storage of one context, so registering through the first serves the
  // second too.
  await register(first, [
    { id: "beta", name: "Beta", host: beta.address, apiKey: "beta-key", kind: "local" },
    { id: "cloud", name: "Cumulus", host: cloud.address, apiKey: CLOUD_KEY, kind: "cloud" },
  ]);

  // Writes at each place and then moves on, so that work is still under way when the backend
  // changes. Each text names its place, which is how the checks at the end tell them apart.
  async function wander(page: Page, places: string[]) {
    await page.goto("/");
    for (const [index, place] of places.entries()) {
      const composer = page.getByTestId("chat-input");
      await page.getByRole("link", { name: "New Chat" }).click();
      // The box of the conversation before stands there until then.
      await expect(page).toHaveURL(/\/conversations\/?(\?.*)?$/);
      await composer.fill(`Start at ${place}`);
      // Nothing can be sent while the page is still on its way here.
      await expect(page.getByRole("button", { name: "Send message" })).toBeEnabled();
      await composer.press("Enter");
      // Every other time the start itself is left behind.
      if (index % 2 === 0) {
        // Of five places, those at index 0, 2 and 4 wait for an answer and get a second message.
        // At 1 and 3 the switch follows directly on the first.
        await expect(page.getByTestId("agent-message")).toBeVisible();
        await composer.fill(`Go on at ${place}`);
        await composer.press("Enter");
      }
      // Goes to the next place, and after the last one back to Local: for Local, Cumulus, Beta the
      // switches lead to Cumulus, Beta, Local.
      await switchTo(page, places[index + 1] ?? "Local");
      await expect(page).toHaveURL(/\/conversations$/);
    }
  }
  // The two pages take different routes at the same time, so one may be writing to a backend that
  // the other is just leaving.
  await Promise.all([
    wander(first, ["Local", "Beta", "Cumulus", "Local", "Beta"]),
    settleIn(stack, second).then(() => wander(second, ["Local", "Cumulus", "Beta"])),
  ]);

  const home = new URL(stack.address).origin;
  // A list of exactly one receiver proves both that the text was sent and that no other server got
  // it. The words " at Local" occur in both kinds of message.
  expect(findReceivers(" at Local")).toEqual([home]);
  expect(findReceivers(" at Beta")).toEqual([beta.address]);
  // A cloud's conversation reaches the cloud and the agent server that runs it. Which comes first
  // is not fixed, so sets are compared.
  expect(new Set(findReceivers(" at Cumulus"))).toEqual(new Set([cloud.address, runtime.address]));
  expect(findReceivers(stack.sessionApiKey)).toEqual([home]);
  expect(findReceivers("beta-key")).toEqual([beta.address]);
  // The cloud's key must not reach the agent server behind it, although the messages do.
  expect(findReceivers(CLOUD_KEY)).toEqual([cloud.address]);
  // The pages are still open, so the watch on their errors ends before the cloud does.
  pageErrors.stop();
  await cloud.close();
});

test("a backend that fails is named with what is wrong, and the others go on working", async ({
  page,
  stack,
  startAgentServer,
  pageErrors,
}) => {
  // Backends fail on purpose from here on, so page errors are not watched in this journey.
  pageErrors.stop();
  await settleIn(stack, page);
  const beta = await startAgentServer("beta-key");
  const old = await startAgentServer("old-key");
  // Makes this server report version 1.0.0, which the page is to turn down although address and
  // key are right.
  await fetch(`${old.address}/api/stand-in/state`, {
    method: "PUT",
    headers: { "X-Session-API-Key": "old-key" },
    body: JSON.stringify({ server_info: { version: "1.0.0" } }),
  });
  const local = { kind: "local", host: beta.address, apiKey: "beta-key" } as const;
  // Changed has Beta's address with another key, so the server can be reached and only the key is
  // refused. Later fields override those spread from local.
  await register(page, [
    { ...local, id: "beta", name: "Beta" },
    { ...local, id: "changed", name: "Changed", apiKey: "another" },
    { ...local, id: "old", name: "Old", host: old.address, apiKey: "old-key" },
  ]);
  // The list was written to storage behind the running app, so a fresh load is needed to pick it
  // up.
  await page.reload();
  await switchTo(page, "Beta");
  const composer = page.getByTestId("chat-input");
  await composer.fill("Hello");
  await composer.press("Enter");
  await expect(page.getByTestId("agent-message")).toBeVisible();

  await switchTo(page, "Changed");
  await expect(page.getByRole("alert")).toHaveText("Changed: Disconnected (check API key)");

  // Beta has to work again after the failure of Changed, and to be the active one when it is
  // closed.
  await switchTo(page, "Beta");
  // The reload then meets an active backend that cannot be reached, and the page answers with its
  // list of backends.
  await beta.close();
  await page.reload();
  const screen = page.getByTestId("manage-backends-modal");
  const row = (name: string) => screen.getByTestId(`manage-backends-row-${name}`);
  await expect(row("Beta")).toContainText("Disconnected (check URL or network)");
  await expect(row("Old")).toContainText("requires agent-server");
  // Escape must not close the list here, since the next step clicks a row in it.
  await page.keyboard.press("Escape");
  await row("Local").getByRole("button", { name: "Connected" }).click();
  // The conversation stays with its backend.
  await expect(page).toHaveURL(`${stack.address}/conversations`);
  // The box for typing shows that Local can be used although the backend chosen before is down.
  await expect(composer).toBeVisible();
});
