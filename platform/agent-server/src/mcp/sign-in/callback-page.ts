/*
 * Builds the HTML answer that ends a sign-in in the browser, under a policy that blocks every
 * script but the one closing the window.
 */
import { createHash } from "node:crypto";
import type { ApiAnswer } from "../../../../server-kit/src/http/route.ts";

/**
 * The page must hold exactly this text between its script tags: one added space changes the
 * digest, and the browser refuses to run it.
 */
const CLOSE = "window.close();";
const ALLOWED = `'sha256-${createHash("sha256").update(CLOSE).digest("base64")}'`;

/** What the user's window shows when a service has sent it back: nothing from its address. */
export const callbackPage = (isSignedIn: boolean): ApiAnswer => ({
  headers: {
    "Content-Type": "text/html; charset=utf-8",
    "Content-Security-Policy": `default-src 'none'; script-src ${ALLOWED}; img-src data:`,
    "Referrer-Policy": "no-referrer",
    "Cache-Control": "no-store",
  },
  body: `<!doctype html>
<html lang="en">
  <meta charset="utf-8" />
  <meta name="color-scheme" content="light dark" />
  <link rel="icon" href="data:," />
  <title>Agent Tavrel</title>
  <p>${isSignedIn ? "You are signed in." : "You are not signed in."} You can close this window.</p>
  <script>${CLOSE}</script>
</html>
`,
});
