/*
 * Runs the static server against a small site in a temporary folder and checks what a browser
 * would get: files, caching, compression, redirects and the settings written into the page. Most
 * tests start a server of their own through one helper, which goes through the real argument
 * parser, and then send it requests. The injected script is also run in a separate context, to see
 * what it really sets. The tests share the folder, so a file changed by one stays changed for
 * those after it.
 */
import { execFile } from "node:child_process";
import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { promisify } from "node:util";
import { createContext, runInContext } from "node:vm";
import { once } from "node:events";
import { afterAll, beforeAll, expect, test } from "vitest";
import { addressForTest } from "./address-for-test.ts";
import { compressSite } from "./compress-site.ts";
import { parseArgs, startStaticServer } from "./static-server.ts";

const PAGE = "<html><head></head><body>the page</body></html>";
let folder = "";

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "tavrel-static-"));
  await mkdir(join(folder, "build", "assets"), { recursive: true });
  await writeFile(join(folder, "build", "index.html"), PAGE);
  await writeFile(join(folder, "build", "favicon.ico"), "icon");
  await writeFile(join(folder, "build", "assets", "main-1a2b.js"), "run()");
  // Lies beside the served directory, not in it, so that a path climbing out of the site would
  // have something to find.
  await writeFile(join(folder, "secret.txt"), "secret");
});
afterAll(() => rm(folder, { recursive: true }));

/**
 * Port 0 lets the system choose a free port, so servers of several tests can run side by side. The
 * extra words come last and can replace a default, as a second --dir does. The environment is
 * empty unless given, which keeps a session key in the developer's shell out of the results.
 */
async function start(words: string[] = [], env: NodeJS.ProcessEnv = {}): Promise<string> {
  const flags = ["--dir", join(folder, "build"), "--port", "0", ...words];
  return addressForTest(await startStaticServer(parseArgs(flags, env)));
}

/** Sends the path as it stands, which `fetch` would clean up. */
async function ask(address: string, path: string, method = "GET", headers = {}) {
  const { hostname, port } = new URL(address);
  const outgoing = request({ hostname, port, path, method, headers }).end();
  // once also rejects when the request emits an error, so a refused connection fails the test
  // instead of hanging it.
  const [answer] = await once(outgoing, "response");
  return { status: answer.statusCode, headers: answer.headers, body: await text(answer) };
}

const PAGE_ANSWER = expect.stringContaining("the page");
const REJECTED = "Service Unavailable (no backend configured for this route)";

// Paths that match no file get the page, as the routes of the web UI need, but a missing script
// gets 404. Escapes are decoded exactly once: %6dain is main, while %252e%252e stays %2e%2e and
// does not become two dots. The malformed %zz gives 400. A rejected prefix covers whole segments,
// so /api/conversations is refused and /apiary is not.
test.each<[path: string, status: number, body: unknown, cacheControl?: string]>([
  ["/", 200, PAGE_ANSWER, "no-cache"],
  ["/conversations/7?tab=files", 200, PAGE_ANSWER, "no-cache"],
  ["/assets", 200, PAGE_ANSWER, "no-cache"],
  ["/favicon.ico", 200, "icon", "no-cache"],
  ["/assets/main-1a2b.js?v", 200, "run()", "public, max-age=31536000, immutable"],
  ["/assets/%6dain-1a2b.js", 200, "run()", "public, max-age=31536000, immutable"],
  ["/assets/../favicon.ico", 200, "icon", "no-cache"],
  ["/assets/gone.JS", 404, "Not Found"],
  ["/../secret.txt", 404, "Not Found"],
  ["/..%2fsecret.txt", 404, "Not Found"],
  ["/assets/%2e%2e/%2e%2e/secret.txt", 404, "Not Found"],
  ["/%252e%252e/secret.txt", 404, "Not Found"],
  ["/favicon.ico%00.png", 404, "Not Found"],
  ["/%zz", 400, "Bad Request"],
  ["/api/conversations", 503, REJECTED],
  ["/apiary", 200, PAGE_ANSWER, "no-cache"],
])("answers %s with %i", async (path, status, body, cacheControl) => {
  const address = await start(["--reject-prefix", "/api"]);
  const answer = await ask(address, path);
  expect(answer).toMatchObject({ status, body });
  // Rows without a fourth value expect no Cache-Control header at all, which holds for the error
  // answers.
  expect(answer.headers["cache-control"]).toBe(cacheControl);
});

test("sends a file again only when it has changed", async () => {
  const address = await start();
  const { headers } = await ask(address, "/favicon.ico");
  // The tag from the first answer is sent back, as a browser does with a file in its cache.
  const known = { "If-None-Match": headers.etag };
  expect(await ask(address, "/favicon.ico", "GET", known)).toMatchObject({ status: 304, body: "" });
  // HEAD reports the 5 bytes of "run()" but sends no body.
  expect(await ask(address, "/assets/main-1a2b.js", "HEAD")).toMatchObject({
    status: 200,
    headers: { "content-length": "5", "content-type": "text/javascript; charset=utf-8" },
    body: "",
  });
  // The new text is as long as the old one, so a tag made from the size alone would fail here. The
  // file stays changed; the table above, which expects "icon", has to run earlier.
  await writeFile(join(folder, "build", "favicon.ico"), "ICON");
  expect(await ask(address, "/favicon.ico", "GET", known)).toMatchObject({ body: "ICON" });
  expect(await ask(address, "/favicon.ico", "POST")).toMatchObject({ status: 404 });
});

test("sends the compressed copies that the build has made", async () => {
  // 6000 very repetitive characters, which makes the bound of 100 bytes at the end easy to reach
  // with compression and impossible without.
  const source = "run();".repeat(1000);
  const site = join(folder, "compressed");
  await mkdir(join(site, "assets"), { recursive: true });
  await writeFile(join(site, "assets", "main.js"), source);
  await compressSite(site);
  const address = await start(["--dir", site]);
  const fetchScript = (accepted: string) =>
    fetch(`${address}/assets/main.js`, { headers: { "Accept-Encoding": accepted } });

  // Brotli wins when several encodings are accepted, q=0 rules one out, and without a usable one
  // the plain file is sent.
  for (const [accepted, encoding] of [
    ["gzip, deflate, br, zstd", "br"],
    ["gzip;q=0.5, br;q=0", "gzip"],
    ["identity", null],
  ] as const) {
    const answer = await fetchScript(accepted);
    // fetch unpacks the body itself but leaves this header in place. The text therefore equals the
    // source in all three cases, and the header tells which copy was sent. Vary is expected on the
    // plain answer too, or a cache could give it to clients that accept other encodings, and the
    // other way round.
    expect(answer.headers.get("content-encoding")).toBe(encoding);
    expect(answer.headers.get("content-type")).toBe("text/javascript; charset=utf-8");
    expect(answer.headers.get("vary")).toBe("Accept-Encoding");
    expect(await answer.text()).toBe(source);
  }
  const { headers } = await fetchScript("br");
  expect(Number(headers.get("content-length"))).toBeLessThan(100);
});

test("lets no other site show the page in a frame", async () => {
  const page = await ask(await start(), "/settings");
  expect(page.headers["content-security-policy"]).toBe("frame-ancestors 'self'; base-uri 'self'");
});

test("serves the page below a base path and sends browsers there", async () => {
  // The base path is given without a leading slash and with a trailing one; the locations below
  // show that it is brought into the form /tavrel.
  const address = await start(["--base-path", "tavrel/"]);
  const locationOf = async (path: string) => (await ask(address, path)).headers.location;
  // The redirect has to keep the path and query as they were sent: %2F stays encoded and the
  // second question mark survives.
  expect(await locationOf("/settings%2F?tab=a?b")).toBe("/tavrel/settings%2F?tab=a?b");
  expect(await locationOf("/")).toBe("/tavrel/");
  // Outside the base path a request for a file or a POST gets 404 and is not redirected.
  expect(await ask(address, "/logo.png")).toMatchObject({ status: 404 });
  expect(await ask(address, "/x", "POST")).toMatchObject({ status: 404 });
  for (const path of ["/tavrel", "/tavrel/", "/tavrel/settings"]) {
    expect(await ask(address, path)).toMatchObject({ status: 200, body: PAGE_ANSWER });
  }
  expect(await ask(address, "/tavrel/assets/main-1a2b.js")).toMatchObject({ body: "run()" });
});

/** What the scripts of a page set on its window. */
function runScripts(page: string, stored: Map<string, string>): Record<string, unknown> {
  const scripts = [...page.matchAll(/<script>(.*?)<\/script>/gs)];
  // A value that broke out of its script element would open a second one, so the count itself is
  // part of the check.
  expect(scripts).toHaveLength(1);
  const localStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  };
  const window = {};
  runInContext(scripts[0]?.[1] ?? "", createContext({ window, localStorage }));
  // Copies objects made in the other context into ordinary ones of this one, so that comparisons
  // do not depend on where they were created.
  return structuredClone(window);
}

test("hands the page its settings, whatever characters they hold", async () => {
  const hostile = `</script><script>alert("1")</script><!-- $& $' \u2028 \\u003c '`;
  const services = JSON.stringify({ hostile });
  const address = await start(
    [
      ["--runtime-services-info", services],
      ["--lock-to-cloud", hostile],
      ["--base-path", "/tavrel"],
      ["--route", "/vscode=http://127.0.0.1:1"],
      ["--vscode-base-path", "/vscode/"],
      "--disable-telemetry",
    ].flat(),
    { SESSION_API_KEY: hostile, AGENT_TAVREL_FEATURES: '{"version":1}' },
  );
  const { body, headers } = await ask(address, "/tavrel/settings");
  // This page carries the key, so it may not be stored at all; the plain page in the table above
  // gets no-cache.
  expect(headers["cache-control"]).toBe("no-store");
  const item = "velquin-agent-server-config";
  const stored = new Map([[item, '{"sessionApiKey":"old","other":1}']]);
  // Settings arrive cleaned up: /vscode/ loses its trailing slash and the feature policy gains an
  // empty disabled list. The services stay a JSON string and are not parsed.
  expect(runScripts(body, stored)).toEqual({
    __AGENT_TAVREL_SESSION_API_KEY__: hostile,
    __AGENT_TAVREL_RUNTIME_SERVICES_INFO__: services,
    __AGENT_TAVREL_LOCK_TO_CLOUD__: hostile,
    __AGENT_TAVREL_BASE_PATH__: "/tavrel",
    __AGENT_TAVREL_VSCODE_BASE_PATH__: "/vscode",
    __AGENT_TAVREL_DO_NOT_TRACK__: true,
    __AGENT_TAVREL_FEATURE_POLICY__: { version: 1, disabled: [] },
  });
  // The stored configuration gets the new key in place of the old one, and its other entries
  // survive.
  expect(JSON.parse(stored.get(item) ?? "")).toEqual({ sessionApiKey: hostile, other: 1 });

  // Stored text that cannot be parsed is left as it was, and it does not keep the key from
  // reaching the window.
  const unreadable = new Map([[item, "not JSON"]]);
  expect(runScripts(body, unreadable)).toHaveProperty("__AGENT_TAVREL_SESSION_API_KEY__", hostile);
  expect(unreadable.get(item)).toBe("not JSON");
});

test("asks for the key in public mode", async () => {
  const address = await start(["--auth-required"], { SESSION_API_KEY: "ignored" });
  const script = "<script>(function(){window.__AGENT_TAVREL_AUTH_REQUIRED__=true;}());</script>";
  // Comparing the whole page also shows that the key from the environment appears nowhere in it.
  expect((await ask(address, "/")).body).toBe(PAGE.replace("</head>", `${script}\n</head>`));
});

test("refuses to start with options that contradict each other", async () => {
  const refusal = (...words: string[]) => {
    try {
      parseArgs(words, {});
    } catch (error) {
      // Only the first line counts, since a message may go on with further text.
      return (error as Error).message.split("\n", 1)[0];
    }
    return "started";
  };
  expect(refusal("--bogus", "--help")).toBe("Unknown flag: --bogus");
  expect(refusal("word")).toBe("Unknown flag: word");
  expect(refusal("--route", "/api")).toBe("Invalid --route (expected /prefix=url): /api");
  expect(refusal("--route", "api=http://x")).toBe("--route prefix must start with '/': api");
  expect(refusal("--reject-prefix")).toBe("--reject-prefix value must start with '/': (empty)");
  // The value "-k" is taken as the key although it looks like a flag. As a flag the key conflicts
  // with --auth-required, while one from the environment is merely ignored, as the test above
  // shows.
  expect(refusal("--session-api-key", "-k", "--auth-required")).toBe(
    "ERROR: --session-api-key and --auth-required are mutually exclusive.",
  );
  expect(refusal("--vscode-base-path", "/vscode", "--route", "/other=http://x")).toBe(
    "ERROR: --vscode-base-path /vscode has no matching --route.",
  );

  const program = join(import.meta.dirname, "static-server.ts");
  // Runs the program itself in a process of its own, because the exit status and the message on
  // stderr cannot be seen through parseArgs.
  const run = promisify(execFile)("node", ["--import", "tsx", program, "--port", "abc"]);
  await expect(run).rejects.toMatchObject({ code: 1, stderr: expect.stringContaining("port") });
});
