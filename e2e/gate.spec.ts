/*
 * Drives the built page through what can stand between a user and the frame: consent, a missing or
 * outdated server, a key, a cloud sign-in, a base path and a broken route. The agentServer fixture
 * reserves an address without listening on it, and servePage starts static servers that forward
 * API calls there, so a journey chooses whether the page or its server comes first. Most journeys
 * end by waiting for the frame, which shows that the gate has opened.
 */
import { mkdtemp, rm } from "node:fs/promises";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type BrowserContext, expect, type Locator, type Page } from "@playwright/test";
import { startServer } from "../platform/agent-server/src/start-server.ts";
import { startCloud } from "../platform/cloud/src/start-cloud.ts";
import { buildPageWhenStale } from "../scripts/build-page.ts";
import { findFreePort } from "../scripts/dev-safe.ts";
import { parseArgs, startStaticServer } from "../scripts/static-server.ts";
import { test as base } from "./journey.ts";

const SESSION_KEY = "gate-session-key";
const WITH_KEY = ["--session-api-key", SESSION_KEY];

/**
 * Errors still reach the test's output; the rest would drown it.
 */
const LOG = { info() {}, warn() {}, error: console.error };

/**
 * The address is valid from the beginning, but setVersion sends a request and so needs a start
 * before it.
 */
type AgentServer = {
  address: string;
  start: (options?: { isNew?: boolean }) => Promise<void>;
  setVersion: (version: string) => Promise<void>;
};

type Fixtures = {
  /** Stands behind every served page, and does not run by itself. */
  agentServer: AgentServer;
  /** Serves the built page as these flags of the static server say. */
  servePage: (...flags: string[]) => Promise<string>;
};

const test = base.extend<Fixtures>({
  // eslint-disable-next-line no-empty-pattern -- Playwright reads the names of the fixtures from this pattern.
  agentServer: async ({}, provide) => {
    const home = await mkdtemp(join(tmpdir(), "tavrel-gate-"));
    // The port is fixed before anything listens on it, because servePage builds its routes from
    // the address. Until start is called, forwarded requests end in a 502.
    const port = await findFreePort(0);
    const address = `http://127.0.0.1:${port}`;
    const environment = {
      HOME: home,
      VQ_SECRET_KEY: "secret",
      VQ_SESSION_API_KEYS_0: SESSION_KEY,
      VQ_STAND_IN_CONTROL: "1",
    };
    const send = (method: string, path: string, body: object) =>
      fetch(address + path, {
        method,
        headers: { "X-Session-API-Key": SESSION_KEY },
        body: JSON.stringify(body),
      });
    // Stays undefined in a journey that does not start the server, hence the optional call when
    // closing.
    let server: Awaited<ReturnType<typeof startServer>> | undefined;
    await provide({
      address,
      async start({ isNew = false } = {}) {
        server = await startServer({ host: "127.0.0.1", port, environment, log: LOG });
        // null leaves the question about usage data open, so the page asks it. false counts as
        // answered, which lets the other journeys go past it.
        const app_preferences = { user_consents_to_analytics: isNew ? null : false };
        await send("PATCH", "/api/settings", { misc_settings_diff: { app_preferences } });
      },
      async setVersion(version) {
        await send("PUT", "/api/stand-in/state", { server_info: { version } });
      },
    });
    // The server goes first, as it may still write to its home while it runs.
    await server?.close();
    await rm(home, { recursive: true, force: true, maxRetries: 5 });
  },

  servePage: async ({ agentServer: { address }, context, pageErrors }, provide) => {
    await buildPageWhenStale();
    // There is no automation backend behind these pages, and none behind the cloud.
    await context.route(/\/api\/(automation|cloud-proxy)/, (route) => {
      const request = route.request();
      // A proxied call names its target in the body and not in its own URL, so both are searched.
      // What does not match falls back to handlers registered earlier, and then to the network.
      const isForAutomation = `${request.url()} ${request.postData()}`.includes("/api/automation/");
      return isForAutomation ? route.fulfill({ json: {} }) : route.fallback();
    });
    const servers: Awaited<ReturnType<typeof startStaticServer>>[] = [];
    const routes = ["/api", "/server_info"].flatMap((path) => ["--route", `${path}=${address}`]);
    await provide(async (...flags) => {
      // Port 0 lets the system choose, so one journey can serve several pages; the real port is
      // read from the listening server.
      const server = await startStaticServer(parseArgs(["--port", "0", ...routes, ...flags]));
      servers.push(server);
      return `http://localhost:${(server.address() as AddressInfo).port}`;
    });
    // This fixture depends on the context and is therefore torn down before it, with pages still
    // open. Without the stop, their failing requests would count as page errors.
    pageErrors.stop();
    for (const server of servers) {
      // close only refuses new connections; those that browsers keep alive have to be ended as
      // well.
      server.close();
      server.closeAllConnections();
    }
  },
});

/** A browser that has been here before. */
async function skipFirstRun(page: Page) {
  // Runs before the page's scripts on each load, so the flag is there whatever origin the journey
  // opens.
  await page.addInitScript(() => localStorage.setItem("velquin-onboarded", "1"));
}

const frame = (page: Page) => page.getByTestId("root-layout");

test("a new user answers one question and skips the onboarding, once", async ({
  page,
  agentServer,
  servePage,
}) => {
  await agentServer.start({ isNew: true });
  await page.goto(await servePage(...WITH_KEY));
  await page.getByRole("checkbox", { name: "Send anonymous usage data" }).uncheck();
  await expect(frame(page)).toBeHidden();
  await page.getByRole("button", { name: "Confirm preferences" }).click();
  await page.getByRole("button", { name: "Skip for now" }).click();
  await expect(frame(page)).toBeVisible();
  // The reload shows that both answers were stored. The frame is awaited before the dialog is
  // looked for, because a page that is still blank has no dialog either.
  await page.reload();
  await expect(frame(page)).toBeVisible();
  await expect(page.getByRole("dialog")).toBeHidden();
});

test("a server that is missing is named, and the page opens by itself when it is back", async ({
  page,
  agentServer,
  servePage,
  pageErrors,
}) => {
  // With nothing listening behind it, the static server answers both forwarded paths with 502.
  pageErrors.expect(/ 502 .*\/server_info/, / 502 .*\/api\/settings/);
  await skipFirstRun(page);
  await page.goto(await servePage(...WITH_KEY));
  await expect(page.getByTestId("manage-backends-row-Local")).toContainText("Disconnected");
  // Nothing reloads the page after this, so the frame can appear only if the page itself keeps
  // asking.
  await agentServer.start();
  await expect(frame(page)).toBeVisible();
});

test("a server that is too old is told apart from a missing one", async ({
  page,
  agentServer,
  servePage,
}) => {
  await skipFirstRun(page);
  await agentServer.start();
  await agentServer.setVersion("1.0.0");
  await page.goto(await servePage(...WITH_KEY));
  await expect(page.getByText(/requires agent-server .* running 1\.0\.0/)).toBeVisible();
  // The version changes under the open page, which has to notice it without a reload.
  await agentServer.setVersion("1.99.0");
  await expect(frame(page)).toBeVisible();
});

test("a public page asks for the key, and keeps only one that the server accepts", async ({
  page,
  agentServer,
  servePage,
  pageErrors,
}) => {
  // The first submission meets no server and gives the 502; a wrong or outdated key gives the 401.
  pageErrors.expect(/ 502 .*\/api\/settings/, / 401 .*\/api\/settings/);
  await skipFirstRun(page);
  const address = await servePage("--auth-required");
  await page.goto(address);
  const screen = page.getByTestId("api-key-entry-screen");
  const submit = async (key: string) => {
    await screen.getByRole("textbox", { name: "Host Name" }).fill("Mine");
    await screen.getByLabel("API Key").fill(key);
    await screen.getByRole("button", { name: "Connect" }).click();
  };
  const submitRightKey = async () => {
    // An accepted key makes the page load again. Waiting starts together with the click, since a
    // load that came before the wait would be missed.
    await Promise.all([page.waitForEvent("load"), submit(SESSION_KEY)]);
    await expect(frame(page)).toBeVisible();
  };
  const readBackends = () => page.evaluate(() => localStorage.getItem("velquin-backends"));
  // Browsers submit nothing while the button is disabled.
  await screen.getByLabel("API Key").press("Enter");
  await expect(screen).toContainText("Name is required");
  await submit("wrong");
  await expect(screen).toContainText("Connection failed: ");
  await agentServer.start();
  await submit("wrong");
  await expect(screen).toContainText("Invalid API key.");
  // Neither the unreachable server nor the refused key may leave an entry behind.
  expect(await readBackends()).toBeNull();
  await submitRightKey();

  // As if the server had got another key since.
  const backends = await readBackends();
  // Only the key inside the stored entry changes, so after the reload the server refuses an entry
  // that looks complete, and the page has to ask again.
  await page.evaluate(
    ([stored, key]) => localStorage.setItem("velquin-backends", stored.replace(key, "old")),
    [String(backends), SESSION_KEY] as const,
  );
  await page.reload();
  await submitRightKey();
  // toMatchObject compares the length of arrays too: the new key must replace the old entry, not
  // add a second one.
  expect(JSON.parse(String(await readBackends()))).toMatchObject([{ apiKey: SESSION_KEY }]);
});

test("a page that a cloud serves signs in there", async ({
  page,
  agentServer,
  servePage,
  pageErrors,
}) => {
  pageErrors.expect(/ 401 .*\/api\/authenticate/);
  await agentServer.start();
  // The port is needed before the cloud starts, because both its public URL and the flags of the
  // page it serves contain it.
  const port = await findFreePort(0);
  const address = `http://cloud.localhost:${port}`;
  const cloud = await startCloud({
    port,
    publicUrl: address,
    keys: new Map(),
    runtime: { host: agentServer.address, apiKey: SESSION_KEY },
    webUrl: await servePage("--lock-to-cloud", address),
    isControlled: false,
    log: LOG,
  });
  try {
    // Query and fragment are there to show that signing in returns to the very address that was
    // asked for.
    await page.goto(`${address}/conversations?x=1#y`);
    await page.getByRole("button", { name: "Sign in" }).click();
    await expect(frame(page)).toBeVisible();
    await expect(page).toHaveURL(`${address}/conversations?x=1#y`);
  } finally {
    // The page outlives the cloud, so its errors are ignored from here on.
    pageErrors.stop();
    await cloud.close();
  }
});

const VELQUIN_CLOUD = "https://cloud.velquin.example";

/** Lets this browser find a cloud of the test's own where Velquin Cloud would be. */
async function answerAsVelquinCloud(context: BrowserContext, address: string) {
  await context.route(`${VELQUIN_CLOUD}/**`, async (route) => {
    const request = route.request();
    // Handlers registered later run first, so this one sees the request before the one in
    // servePage and leaves automation calls to it.
    if (request.postData()?.includes("/api/automation/")) return route.fallback();
    const url = request.url().replace(VELQUIN_CLOUD, address);
    const headers = request.headers();
    // The cloud's own pages send its public origin, which has to match the address that really
    // answers. The origin of any other page is left as it is.
    if (headers.origin === VELQUIN_CLOUD) headers.origin = address;
    // Redirects are handed back to the browser instead of being followed here, so that its address
    // changes too.
    const response = await route.fetch({ url, headers, maxRedirects: 0 });
    const { location, ...others } = response.headers();
    // Where a browser is redirected to, it may go without asking for the route.
    const isRedirect = location !== undefined && request.isNavigationRequest();
    // A redirected navigation becomes a 200 with a refresh header: a location of "/login" turns
    // into "0; url=/login". The browser then starts a new navigation, which passes through this
    // route again. Other redirects are passed on unchanged.
    await route.fulfill({
      response,
      ...(isRedirect && { status: 200, headers: { ...others, refresh: `0; url=${location}` } }),
    });
  });
  // The static server forwards these calls from outside the browser, where no route applies, so
  // the body must name the test's own cloud before it leaves. Falling back keeps the handler in
  // servePage in play.
  await context.route("http://*/api/cloud-proxy", (route) =>
    route.fallback({ postData: route.request().postData()?.replace(VELQUIN_CLOUD, address) }),
  );
}

test("a page that is bound to a cloud signs in there in a window of its own", async ({
  page,
  context,
  agentServer,
  servePage,
  pageErrors,
}) => {
  // The denied sign-in accounts for the refused verification: its window tries to authorize a code
  // that has already been turned down.
  pageErrors.expect(
    / 400 .*\/device\/token/,
    / 400 .*\/device\/verify-authenticated/,
    / 401 .*\/api\/authenticate/,
  );
  await agentServer.start();
  const address = await servePage(...WITH_KEY, "--lock-to-cloud", VELQUIN_CLOUD);
  const cloud = await startCloud({
    port: 0,
    publicUrl: VELQUIN_CLOUD,
    keys: new Map(),
    runtime: { host: agentServer.address, apiKey: SESSION_KEY },
    webUrl: address,
    isControlled: true,
    log: LOG,
  });
  try {
    await answerAsVelquinCloud(context, cloud.address);
    await page.goto(address);
    const openBy = async (locator: Locator) => {
      // Waiting begins before the click, or a window that opens at once would be missed.
      const opened = context.waitForEvent("page");
      await locator.click();
      return opened;
    };

    // As in a browser that blocks such windows.
    await page.evaluate(() => {
      // The first call puts the original back and returns null, like a popup blocker. The page
      // must then offer a link, while "Try again" can open a real window.
      const open = window.open.bind(window);
      window.open = () => {
        window.open = open;
        return null;
      };
    });
    await page.getByRole("button", { name: "Connect to Velquin" }).click();
    const link = page.getByRole("link", { name: VELQUIN_CLOUD });
    const byHand = await openBy(link);
    await byHand.getByRole("button", { name: "Sign in" }).click();
    // The link shows its whole address as text, which is where the code of this attempt is read
    // from.
    const user_code = new URL(await link.innerText()).searchParams.get("user_code");
    const body = JSON.stringify({ user_code, decision: "deny" });
    // Sent from Node, where the browser's routes do not apply, hence the cloud's real address and
    // not its public one.
    await fetch(`${cloud.address}/__stand-in/device`, { method: "POST", body });
    await expect(page.getByRole("alert")).toHaveText("The sign-in was refused.");
    await byHand.getByRole("button", { name: "Authorize Device" }).click();
    await expect(byHand.getByText("Failed to authorize device.")).toBeVisible();

    const popup = await openBy(page.getByRole("button", { name: "Try again" }));
    await popup.getByRole("button", { name: "Authorize Device" }).click();
    // Without an opener, the window has no handle on the page that opened it.
    expect(await popup.evaluate(() => window.opener)).toBeNull();
    await expect(popup.getByText("Device authorized successfully!")).toBeVisible();
    await expect(frame(page)).toBeVisible();
  } finally {
    pageErrors.stop();
    await cloud.close();
  }
});

test("the page works below a path of its origin", async ({ page, agentServer, servePage }) => {
  await skipFirstRun(page);
  await agentServer.start();
  const address = await servePage(...WITH_KEY, "--base-path", "/tavrel");
  await page.goto(`${address}/tavrel?x=1#y`);
  await expect(frame(page)).toBeVisible();
  // The missing slash is added, and query and fragment survive that.
  await expect(page).toHaveURL(`${address}/tavrel/?x=1#y`);
  // Loads a route's own files, which lie below the path as well.
  await page.goto(`${address}/settings/secrets`);
  await expect(page).toHaveURL(`${address}/tavrel/agents`);
  await page.getByRole("link", { name: "New Chat" }).click();
  await expect(page).toHaveURL(`${address}/tavrel/conversations`);
});

type Routes = Record<string, { module: string }>;

/** The file that a page's own code is loaded from. */
function findModule(page: Page, id: string): Promise<string | undefined> {
  // The function runs in the browser and cannot see variables of the test, so the id is passed as
  // an argument. An id that the manifest lacks gives undefined.
  return page.evaluate((routeId) => {
    const { __reactRouterManifest } = globalThis as unknown as {
      __reactRouterManifest: { routes: Routes };
    };
    return __reactRouterManifest.routes[routeId]?.module;
  }, id);
}

test("the user goes on from a page that fails, whether or not it has the frame around it", async ({
  page,
  agentServer,
  servePage,
  pageErrors,
}) => {
  pageErrors.expect(/routes\/.* is broken/);
  await skipFirstRun(page);
  await agentServer.start();
  const address = await servePage(...WITH_KEY);
  await page.goto(address);
  const pages = [
    { id: "routes/shared-conversation", path: "/shared/conversations/1", isFramed: false },
    { id: "routes/llm-settings", path: "/settings/llm", isFramed: true },
  ];
  for (const { id, path, isFramed } of pages) {
    const body = `export default function Broken() { throw new Error("${id} is broken"); }`;
    // The manifest can be read only while a page of the app is open. The visit before the loop
    // provides one for the first round, and the way home at the end of each round for the next.
    await page.route(`**${await findModule(page, id)}`, (route) =>
      route.fulfill({ contentType: "text/javascript", body }),
    );
    // A full load and not a click, so that the module is fetched anew and meets the route.
    await page.goto(address + path);
    await expect(page.getByText(`${id} is broken`)).toBeVisible();
    await expect(frame(page)).toBeVisible({ visible: isFramed });
    await page.getByTestId("route-error-screen").getByRole("link", { name: "Home" }).click();
    await expect(page).toHaveURL(`${address}/`);
    await expect(page.getByTestId("route-error-screen")).toBeHidden();
  }
});
