/*
 * Follows apps from installing to removing, on the local server, on a second backend and on a
 * cloud. The tests share two steps: install fills in the dialog, and enable flips the switch and
 * gives the consent that it asks for. An app's page link serves as the sign that its code is
 * running, and the switch's label tells whether it is on. Several tests change an app's files or
 * its bundle between these steps, to see when consent has to be given anew.
 */
import { cp, mkdir, readFile, writeFile } from "node:fs/promises";
import { join, resolve } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { expect, type Page } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";
import { startCloudBeside, workOn, workOnCloud } from "./start-cloud-beside.ts";

const EXAMPLES = resolve(import.meta.dirname, "../platform/extensions/apps");

/** The journey's own beginning can't be done in a view, which has no storage. */
const NO_STORAGE = /lacks the 'allow-same-origin' flag/;

/**
 * The dialog closes when the installation is through, so waiting for that lets callers go straight
 * on to the app's switch.
 */
async function install(page: Page, source: string, path = "") {
  await page.getByRole("button", { name: "Add app" }).click();
  await page.getByLabel("App source").fill(source);
  await page.getByLabel("Path").fill(path);
  await page.getByRole("button", { name: "Install" }).click();
  await expect(page.getByRole("dialog")).toBeHidden();
}

/**
 * The label names what a click would do, so an app that is on has a switch called "Disable".
 * Waiting for that name shows that the consent took effect.
 */
async function enable(page: Page, title: string) {
  await page.getByRole("switch", { name: `Enable ${title}` }).click();
  await page.getByRole("button", { name: "Enable trusted app" }).click();
  await expect(page.getByRole("switch", { name: `Disable ${title}` })).toBeEnabled();
}

test("an app brings a page and a server of its own, until the user removes it", async ({
  page,
  stack,
  pageErrors,
}) => {
  pageErrors.expect(NO_STORAGE);
  const folder = join(stack.home, "my-app");
  // A copy, because the test rewrites the manifest further down and the example must stay as it
  // is.
  await cp(join(EXAMPLES, "demo-server"), folder, { recursive: true });
  await settleIn(stack, page);
  await page.goto("/apps");
  await install(page, folder);
  const row = page.getByRole("link", { name: "Guest book" });
  await expect(row).toBeHidden();
  await enable(page, "Demo server");
  await row.click();
  await expect(page).toHaveTitle("Guest book | Velquin");
  const view = page.frameLocator("iframe");
  await view.getByLabel("Your name").fill("Anna");
  await view.getByRole("button", { name: "Sign" }).click();
  await expect(view.getByRole("listitem")).toHaveText("Anna");

  await page.goto("/apps");
  const update = page.getByRole("button", { name: "Update Demo server" });
  // Nothing in the folder has changed yet, so this update must leave the app on.
  await update.click();
  await expect(page.getByText("App updated.")).toBeVisible();
  await expect(page.getByRole("switch", { name: "Disable Demo server" })).toBeEnabled();

  // What it has become, the user has not seen yet.
  const manifest = join(folder, "manifest.json");
  const text = await readFile(manifest, "utf8");
  // The new title makes the files differ from what the user allowed: the update turns the app off,
  // and its link comes back under the new name once it is enabled again.
  await writeFile(manifest, text.replaceAll("Guest book", "Visitors"));
  await update.click();
  await expect(page.getByText("Its files have changed, so it is off.")).toBeVisible();
  await expect(row).toBeHidden();
  await enable(page, "Demo server");
  const newRow = page.getByRole("link", { name: "Visitors" });
  await expect(newRow).toBeVisible();

  await page.getByRole("switch", { name: "Disable Demo server" }).click();
  await expect(newRow).toBeHidden();
  await page.getByRole("button", { name: "Uninstall Demo server" }).click();
  await page.getByRole("button", { name: "Confirm" }).click();
  await expect(page.getByText("No apps are installed on this backend.")).toBeVisible();
});

test("an app that hangs the page is left out of the next one", async ({ page, stack, context }) => {
  const folder = join(stack.home, "endless");
  await mkdir(folder);
  const manifest = {
    schema_version: 1,
    name: "endless",
    version: "1.0.0",
    entrypoint: "app.js",
    contributes: { pages: [{ id: "end", title: "The end", path: "end" }] },
  };
  await writeFile(join(folder, "manifest.json"), JSON.stringify(manifest));
  // The loop never gives the page's thread back, so the page hangs as soon as the app is
  // activated.
  await writeFile(join(folder, "app.js"), "export function activate() { for (;;); }");
  await settleIn(stack, page);
  await page.goto("/apps");
  await install(page, folder);
  // The enable helper would wait for the switch to change, which a hung page can't show, so its
  // two clicks are made here without that wait.
  await page.getByRole("switch", { name: "Enable endless" }).click();
  await page.getByRole("button", { name: "Enable trusted app" }).click();
  // A page that hangs can't answer evaluate, so the one-second pause wins the race. The poll
  // repeats this because the first tries may come before the app has started.
  await expect
    .poll(() => Promise.race([page.evaluate(() => "well"), pause(1000).then(() => "hung")]))
    .toBe("hung");
  await page.close();

  const next = await context.newPage();
  await settleIn(stack, next);
  await next.goto("/apps");
  await expect(next.getByText("Customize › Apps › endless: Failed to load")).toBeVisible();
  // The repaired script registers the page under "end", the id that the manifest declares.
  await writeFile(
    join(folder, "app.js"),
    'export const activate = ({ registerPage }) => registerPage("end", () => {});',
  );
  await next.getByRole("button", { name: "Update endless" }).click();
  await enable(next, "endless");
  await expect(next.getByRole("link", { name: "The end" })).toBeVisible();
});

test("what another server calls enabled runs once the user has allowed its very text", async ({
  page,
  stack,
}) => {
  // The same server by another name: to the page that is anybody's.
  const host = stack.address.replace("localhost", "127.0.0.1");
  const key = { "X-Session-API-Key": stack.sessionApiKey };
  const apps = `${host}/api/tavrel-extensions`;
  const send = (method: string, path: string, body: unknown) =>
    fetch(apps + path, { method, headers: key, body: JSON.stringify(body) });
  // These calls go straight to the server, so it reports the app as enabled before the user has
  // agreed to anything in the page.
  await send("POST", "/install", { source: join(EXAMPLES, "demo-page"), force: true });
  await send("PATCH", "/installed/demo-page", { enabled: true });
  await settleIn(stack, page);
  await workOn(page, {
    id: "other",
    name: "Other",
    host,
    apiKey: stack.sessionApiKey,
    kind: "local",
  });
  const changes: string[] = [];
  page.on("request", (request) => {
    // A page that opens for the first time saves settings.
    const isOfApp = request.url().startsWith(apps);
    // Notes the requests that would switch an app on or off at the server. The list must stay
    // empty: the consent given in the page changes nothing there.
    if (isOfApp && request.method() === "PATCH") changes.push(request.url());
  });

  await page.goto("/apps");
  const row = page.getByRole("link", { name: "Extension demo" });
  await expect(page.getByRole("switch", { name: "Enable Demo page" })).toBeEnabled();
  await expect(row).toBeHidden();
  await enable(page, "Demo page");
  await expect(row).toBeVisible();
  expect(changes).toEqual([]);
  // The consent outlasts a reload as long as the bundle is the same.
  await page.reload();
  await expect(row).toBeVisible();

  await page.route("**/installed/demo-page/bundle", async (route) => {
    const response = await route.fetch();
    // One added line break is enough: the text is no longer the one that was allowed, so the app
    // is off again although the server still calls it enabled.
    await route.fulfill({ response, body: `${await response.text()}\n` });
  });
  await page.reload();
  await expect(page.getByRole("switch", { name: "Enable Demo page" })).toBeEnabled();
  await expect(row).toBeHidden();
});

test("an organisation of a cloud has an app, which its managers install", async ({
  page,
  stack,
  pageErrors,
}) => {
  const cloud = await startCloudBeside(stack);
  try {
    await settleIn(stack, page);
    await workOnCloud(page, cloud);
    await page.goto("/apps");
    await install(page, "github:Velquin/extensions", "apps/demo-page");
    await enable(page, "Demo page");
    await page.getByRole("link", { name: "Extension demo" }).click();
    await expect(
      page.getByRole("heading", { name: "Hello from a Tavrel Extension" }),
    ).toBeVisible();
    await expect(page.getByText("Host API 1 on backend cloud")).toBeVisible();

    await page.goto("/apps");
    await page.getByRole("switch", { name: "Disable Demo page" }).click();
    await expect(page.getByRole("link", { name: "Extension demo" })).toBeHidden();
  } finally {
    // The page is still open when its backend goes away, so error checking ends before the cloud
    // closes.
    pageErrors.stop();
    await cloud.close();
  }
});
