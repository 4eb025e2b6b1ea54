/*
 * Runs a real Vite server with the plugin and a small page behind it, then checks that the page
 * carries the key but lets no other origin read or frame it.
 */
import { createServer } from "vite";
import { expect, onTestFinished, test } from "vitest";
import { serveWithBackends } from "./serve-with-backends.ts";
import { findFreePort } from "./stack/ports.ts";

test("keeps the page and its session key from every other site", async () => {
  const port = await findFreePort(0);
  const vite = await createServer({
    configFile: false,
    appType: "custom",
    logLevel: "silent",
    optimizeDeps: { noDiscovery: true },
    // As by --port.
    server: { port, strictPort: true },
    plugins: [
      serveWithBackends({ WEBUI_SESSION_API_KEY: "session-key" }),
      {
        name: "page",
        // Listed after the plugin, so this handler runs once response.write has been wrapped; the
        // key goes in at "<head>".
        configureServer: (server) => () => {
          server.middlewares.use((_request, response) => {
            response.write("<html><head></head></html>");
            response.end();
          });
        },
      },
    ],
  });
  onTestFinished(() => vite.close());
  await vite.listen();
  const address = `http://127.0.0.1:${port}`;
  // Without text/html in Accept the plugin would insert nothing. The origin is another local port.
  const headers = { Accept: "text/html", Origin: "http://localhost:9999" };
  const page = await fetch(address, { headers });
  expect(await page.text()).toContain("session-key");
  expect(page.headers.get("access-control-allow-origin")).toBeNull();
  expect(page.headers.get("content-security-policy")).toContain("frame-ancestors 'self'");
});
