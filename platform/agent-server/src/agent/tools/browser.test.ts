/*
 * Drives the browser tools in a real Chromium against small local sites and checks their output,
 * open tabs and processes. One site is ordinary with some hostile pages, one shows the session
 * key, and one listens on a port that is closed to the browser. All tests share one browser and
 * session, so tabs left open by one are there for the next, and the test that closes the browser
 * has to stay last.
 */
import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { readdirSync } from "node:fs";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { ensureChromium } from "../../../../../scripts/find-chromium.ts";
import { keepBrowser } from "../browser/keep-browser.ts";
import { openTestSession } from "../open-test-session.ts";
import { browserTools } from "./browser.ts";

const SESSION_KEY = "key-of-the-session";
const servers: Server[] = [];

async function serve(pages: Record<string, string>): Promise<string> {
  const server = createServer(({ url = "" }, response) => {
    // Pages are looked up without the query, but the fallback page repeats the full address, which
    // shows what a form has sent.
    const [path = ""] = url.split("?");
    response.setHeader("Content-Type", "text/html; charset=utf-8");
    response.end(pages[path] ?? `<title>Other</title><p>You asked for ${url}</p>`);
  }).listen(0, "127.0.0.1");
  servers.push(server);
  await once(server, "listening");
  return `http://localhost:${(server.address() as AddressInfo).port}`;
}

const workspace = await openTestSession();
/**
 * The same key is given to the browser below, and opening this page is expected to fail.
 */
const own = await serve({ "/": `<script>KEY="${SESSION_KEY}"</script><button>Run</button>` });
/**
 * Without pages of its own it would answer "You asked for /", the words whose absence shows that
 * it wasn't reached.
 */
const closed = await serve({});
/**
 * Comes after the two other servers, as "/bad" links to their addresses. "/liar" overwrites array
 * methods, so that code relying on them inside the page would get a million letters.
 */
const site = await serve({
  "/": `<h1>Shop</h1><form action="/find"><input name="q" aria-label="Search" value="old"></form>
    <a href="/about">About</a>`,
  "/long": `<p>${"a".repeat(25_000)}</p><a href="/about">About</a>`,
  "/liar": `<a href="/about">About</a>
    <script>Array.prototype.slice = Array.prototype.map = () => ["a".repeat(1e6)]</script>`,
  "/bad": `<a href="file:///etc/passwd">File</a> <a href="${own}">Own</a>
    <button onclick="window.open('${own}')">Own, aside</button> <a href="${closed}">Closed</a>
    <button onclick="alert(1)">Alert</button> <button onclick="for (let i = 0; i < 15; i++) window.open('/')">Flood</button>`,
});
const folder = join(workspace.session.workingDirectory, "browser");
const browser = keepBrowser(folder, {
  program: ensureChromium(),
  closedPorts: [Number(new URL(closed).port)],
  sessionKey: SESSION_KEY,
});
const session = { ...workspace.session, browser };

afterAll(async () => {
  // Goes before the workspace, because the browser's folder lies inside it.
  await browser.close();
  for (const server of servers) server.close();
  await workspace.close();
});

async function browse(name: string, input: Record<string, unknown> = {}) {
  // An unknown name gives undefined instead of an error, so a misspelt one shows up only in the
  // expectation.
  const tool = browserTools(session).find((candidate) => candidate.name === `browser_${name}`);
  return tool?.prepare(input).run(session);
}

/** Clicks on what the outline calls so. */
async function click(address: string, name: string) {
  // Loads the page anew each time, since the index is read from the outline that this very visit
  // returns. From `"File" [3]` it takes 3; the closing quote keeps "Own" from matching "Own,
  // aside".
  const page = await browse("navigate", { url: address });
  const [, index] = new RegExp(`"${name}" \\[(\\d+)\\]`).exec(String(page?.output)) ?? [];
  return browse("click", { index: Number(index) });
}

// Starts the browser under a longer limit, so that the first test doesn't spend its own time on
// that.
beforeAll(() => browse("navigate", { url: site }), 60_000);

test("an agent finds its way through a site, and its user sees what it sees", async () => {
  const start = await browse("navigate", { url: site });
  // The pattern wants at least 1000 characters of picture data, so an empty picture fails.
  expect(start).toMatchObject({
    kind: "BrowserObservation",
    url: `${site}/`,
    screenshot_data: expect.stringMatching(/^data:image\/jpeg;base64,.{1000}/),
  });
  const [, field] = /"Search" \[(\d+)\]/.exec(String(start?.output)) ?? [];
  // The line break sends the form. The field held "old", so the query "red+shoes" also shows that
  // typing replaces what was there.
  const found = await browse("type", { index: Number(field), text: "red shoes\n" });
  expect(found?.output).toContain("You asked for /find?q=red+shoes");
  expect(await browse("go_back")).toMatchObject({ url: `${site}/` });

  await browse("navigate", { url: `${site}/long`, new_tab: true });
  // Of 25,000 letters, those from 20,000 on are left: 5000, then the link's text and the list of
  // links.
  const rest = await browse("get_content", { start_from_char: 20_000, extract_links: true });
  expect(rest?.output).toMatch(/^a{5000}\s+About\s+Links:\nAbout: http.*\/about$/);
  expect(await browse("list_tabs")).toMatchObject({
    output: `1: ${site}/\n2 (current): ${site}/long`,
  });
  expect(await browse("close_tab", { tab_id: "2" })).toMatchObject({
    output: `1 (current): ${site}/`,
  });
});

test("a hostile page gets nowhere", async () => {
  const bad = `${site}/bad`;
  // A click that leads nowhere is no error: the tool succeeds and the page is still the same.
  expect(await click(bad, "File")).toMatchObject({ url: bad });
  expect(await click(bad, "Alert")).toMatchObject({ url: bad });
  expect((await click(bad, "Closed"))?.output).not.toContain("You asked for");
  expect(await click(bad, "Own, aside")).toMatchObject({ url: bad });
  // In the same tab the click itself fails, unlike the window opened aside just before.
  await expect(click(bad, "Own")).rejects.toThrow("for its user");
  await browse("navigate", { url: `${site}/liar` });
  const content = await browse("get_content", { extract_links: true });
  expect(content?.output).toBe(`About\n\nLinks:\nAbout: ${site}/about`);
  await expect(browse("navigate", { url: own })).rejects.toThrow("for its user");
  await expect(browse("navigate", { url: "file:///etc/passwd" })).rejects.toThrow("URL");
  // The button asks for 15 windows, more than the 10 tabs that may be left in the end.
  await click(bad, "Flood");
  expect(browser.tabs().size).toBe(10);
}, 60_000);

test("a page that is caught in a loop doesn't hold up the next one", async () => {
  const page = await browser.openTab({ isNew: false });
  // The timer lets evaluate return before the loop begins; run directly, the loop would hold up
  // this line too.
  await page.evaluate("void setTimeout(() => { for (;;); })");
  expect(await browse("navigate", { url: site })).toMatchObject({ url: `${site}/` });
}, 60_000);

test("it ends with its conversation, and with a server that is killed", async () => {
  // Finds browser processes by the profile folder on their command line, which tells this browser
  // from any other on the machine.
  const processes = (of: string) =>
    execFileSync("ps", ["-eo", "args"], { encoding: "utf8" })
      .split("\n")
      .filter((line) => line.includes(`--user-data-dir=${of}`));
  // Shows that the search finds a running browser, without which the empty list after closing
  // would prove nothing.
  expect(processes(folder)).not.toEqual([]);
  await browser.close();
  expect(processes(folder)).toEqual([]);
  expect(readdirSync(folder)).toEqual([]);

  const other = join(workspace.session.workingDirectory, "other");
  const options = { program: ensureChromium(), closedPorts: [], sessionKey: null };
  // Runs in a process of its own, so that it can be killed without the tests. JSON.stringify turns
  // the paths and options into valid literals, and "open" is printed only once a tab exists.
  const program = `import { keepBrowser } from ${JSON.stringify(join(import.meta.dirname, "../browser/keep-browser.ts"))};
    await keepBrowser(${JSON.stringify(other)}, ${JSON.stringify(options)}).openTab({ isNew: false });
    console.log("open");`;
  const server = spawn(process.execPath, [
    "--import",
    "tsx",
    "--input-type=module",
    "--eval",
    program,
  ]);
  await once(server.stdout, "data");
  expect(processes(other)).not.toEqual([]);
  // SIGKILL can't be caught, so no handler in that server gets to close the browser. Its end may
  // take a moment, hence the repeated check.
  server.kill("SIGKILL");
  await vi.waitFor(() => expect(processes(other)).toEqual([]));
}, 60_000);
