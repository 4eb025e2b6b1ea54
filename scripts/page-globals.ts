import { readFile } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import type { FeaturePolicy } from "./feature-policy.ts";

/** What differs between deployments of the one built page. */
export interface PageGlobals {
  /** Null when the page must not hold it. */
  sessionApiKey: string | null;
  authRequired: boolean;
  /** JSON text. */
  runtimeServicesInfo: string | null;
  lockToCloud: string | null;
  /** "/" when the page is mounted at the root. */
  basePath: string;
  vscodeBasePath: string | null;
  disableTelemetry: boolean;
  featurePolicy: FeaturePolicy | null;
}

/**
 * The page runs commands for whoever clicks on it: no other site may show it in a frame, where its
 * visitors would click unawares. Everything else stays open, since the page shows what agents make.
 */
export const PAGE_SECURITY_POLICY = "frame-ancestors 'self'; base-uri 'self'";

/** A literal that can neither close the script element nor break a line of it. */
export function serializeForInlineScript(value: unknown): string {
  return JSON.stringify(value).replace(
    /[<>\u2028\u2029]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, "0")}`,
  );
}

/** Earlier versions of the page kept the key in browser storage, where it would outlive a new one. */
function refreshStoredKey(literal: string): string {
  return (
    `try{var k="velquin-agent-server-config",c=JSON.parse(localStorage.getItem(k)||"{}");` +
    `if(c.sessionApiKey!==${literal}){c.sessionApiKey=${literal};` +
    `localStorage.setItem(k,JSON.stringify(c))}}catch(e){}`
  );
}

export function makeConfigInjectionScript(globals: PageGlobals): string {
  const values: [name: string, value: unknown][] = [
    ["SESSION_API_KEY", globals.sessionApiKey],
    ["AUTH_REQUIRED", globals.authRequired],
    ["RUNTIME_SERVICES_INFO", globals.runtimeServicesInfo],
    ["LOCK_TO_CLOUD", globals.lockToCloud],
    ["BASE_PATH", globals.basePath !== "/" && globals.basePath],
    ["VSCODE_BASE_PATH", globals.vscodeBasePath],
    ["DO_NOT_TRACK", globals.disableTelemetry],
    ["FEATURE_POLICY", globals.featurePolicy],
  ];
  const statements = values
    .filter(([, value]) => value)
    .map(([name, value]) => {
      const literal = serializeForInlineScript(value);
      const also = name === "SESSION_API_KEY" ? refreshStoredKey(literal) : "";
      return `window.__AGENT_TAVREL_${name}__=${literal};${also}`;
    });
  return statements.length > 0 ? `<script>(function(){${statements.join("")}}());</script>` : "";
}

function insertIntoPage(page: string, script: string): string {
  // Ahead of the page's own scripts.
  const place = [page.indexOf("</head>"), page.indexOf("</body>")].find((index) => index >= 0);
  if (place === undefined) return script + page;
  return `${page.slice(0, place)}${script}\n${page.slice(place)}`;
}

/** The page is built for the root: its own addresses, and the router's base name, begin with "/". */
function mountPage(page: string, basePath: string): string {
  return basePath === "/" ? page : page.replace(/"\/(?!>)/g, () => `"${basePath}/`);
}

/** Answers with the index page and its globals; false when the page cannot be read. */
export async function serveInjectedIndexHtml(
  request: IncomingMessage,
  response: ServerResponse,
  indexPath: string,
  globals: PageGlobals,
): Promise<boolean> {
  const page = await readFile(indexPath, "utf8").catch(() => null);
  if (page === null) return false;
  const script = makeConfigInjectionScript(globals);
  const body = Buffer.from(insertIntoPage(mountPage(page, globals.basePath), script));
  response.writeHead(200, {
    "Content-Type": "text/html; charset=utf-8",
    "Content-Length": body.length,
    "Cache-Control": globals.sessionApiKey ? "no-store" : "no-cache",
    "Content-Security-Policy": PAGE_SECURITY_POLICY,
  });
  response.end(request.method === "HEAD" ? undefined : body);
  return true;
}
