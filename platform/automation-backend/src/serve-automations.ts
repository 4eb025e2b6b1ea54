/*
 * Builds the HTTP listener for the automation API from environment variables, along with a close
 * method. Opening the database, the store and the engine happens in one attempt: if it succeeds,
 * the real routes and their description are served, and if it throws, a small set of routes
 * reports the problem until a timer tries again. Both outcomes go through the same key, origin and
 * host checks. The current handler is held in one variable that a later attempt replaces, so the
 * listener given to the server stays the same throughout.
 */
import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import type { RequestListener } from "node:http";
import { dirname } from "node:path";
import { hostCheck, originCheck } from "../../server-kit/src/http/allowed-origins.ts";
import {
  describeApi,
  describeApiAsPage,
  type DescribedRoute,
} from "../../server-kit/src/http/describe-api.ts";
import type { Logger } from "../../server-kit/src/http/logger.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";
import { serveApi } from "../../server-kit/src/http/serve-api.ts";
import { keyCheck } from "../../server-kit/src/http/session-key.ts";
import { openSecretBox, type SecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import { API_PREFIX } from "./context.ts";
import { openControl } from "./control.ts";
import { introduction } from "./introduction.ts";
import { messageOf } from "./message-of.ts";
import { openAutomations, type Automations } from "./open-automations.ts";
import { PACKAGE_VERSION } from "./routes/service-routes.ts";
import type { RunEngine } from "./run-engine.ts";
import type { Store } from "./store/open-store.ts";

const RETRY_MS = 10_000;

type Options = {
  env: NodeJS.ProcessEnv;
  /** Where it listens. */
  host: string;
  log: Logger;
  openEngine: (store: Store, secrets: SecretBox) => RunEngine;
};

/**
 * Answers the automation API as the environment sets it up. While the database can't be used it says
 * so, and tries again: the rest of the stack does without it.
 */
export function serveAutomations({ env, host, log, openEngine }: Options) {
  // Only the exact value "1" turns this on; otherwise neither its routes nor its interceptor
  // exist.
  const control = env.STAND_IN_CONTROL === "1" ? openControl() : null;
  let automations: Automations | null = null;
  let retry: NodeJS.Timeout | undefined;
  const baseUrl = (env.AUTOMATION_BASE_URL || "http://localhost:8000").replace(/\/+$/, "");
  const key = env.AUTOMATION_LOCAL_API_KEY || null;
  const isAllowedOrigin = originCheck((env.AUTOMATION_CORS_ORIGINS ?? "").split(","));
  // An address that can't be parsed gives an empty name here, as the URL constructor would throw
  // outside the attempt that is caught and repeated.
  const isAllowedHost = hostCheck(host, URL.canParse(baseUrl) ? new URL(baseUrl).hostname : "");

  const serve = (routes: Route[]) =>
    serveApi({
      routes,
      isKey: keyCheck(key),
      // Without a key the origin alone is not enough: the request also has to name an allowed
      // host. With a key the host is not looked at.
      isAllowedOrigin: (headers) =>
        isAllowedOrigin(headers) && (key !== null || isAllowedHost(headers)),
      holdsWorkspaceSession: () => false,
      log,
      intercept: control?.intercept,
      refusals: {
        key: "Invalid API key",
        origin:
          "This service does not answer pages of other sites. To let this one in, add its address to AUTOMATION_CORS_ORIGINS. Without a key it also has to be called by a name of this machine, or by that of AUTOMATION_BASE_URL.",
      },
    });

  function open() {
    try {
      const path = locateDatabase(env.AUTOMATION_DB_URL);
      automations = openAutomations({
        path,
        openEngine,
        log,
        allowsLocalRepositories: true,
        ...(env.EXTENSIONS_PATH && { extensionsPath: env.EXTENSIONS_PATH }),
        secrets: openSecretBox(env.AUTOMATION_KV_SECRET || ownKey(path)),
        eventsUrl: (source) => `${baseUrl}${API_PREFIX}/v1/events/${source}`,
      });
      return serve([
        ...(control?.routes(automations.store) ?? []).map(openToAnyone),
        ...withDescription(automations.routes),
      ]);
    } catch (error) {
      const problem = messageOf(error);
      log.error(`Automations are unavailable: ${problem}`);
      // Each failed attempt plans one more, so at most one timer is pending. Its result replaces
      // the handler that reports the problem.
      retry = setTimeout(() => {
        answer = open();
      }, RETRY_MS);
      return serve(unavailableRoutes(problem));
    }
  }

  let answer = open();
  // Reads the variable at each request, so a later successful attempt takes effect without a new
  // listener.
  const listener: RequestListener = (request, response) => void answer(request, response);
  return {
    listener,
    async close(): Promise<void> {
      // The timer goes first, or an attempt could open the database again while the old one is
      // closing.
      clearTimeout(retry);
      await automations?.close();
    },
  };
}

/** Tests have no key. */
const openToAnyone = (route: Route): Route => ({ ...route, openTo: "anyone" });

/** Without an address everything is kept in memory. */
function locateDatabase(url: string | undefined): string {
  if (!url) return ":memory:";
  const path = /^sqlite(?:\+\w+)?:\/\/\/(.+)$/.exec(url)?.[1];
  if (!path) throw new Error(`AUTOMATION_DB_URL begins with "sqlite:///", unlike "${url}".`);
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  // Others may read in a folder that was there before, and what else lies in it is not ours to close.
  if (!existsSync(path)) writeFileSync(path, "", { mode: 0o600 });
  return path;
}

/** Seals secrets where the environment has no key for it. */
function ownKey(path: string): string {
  const file = `${path}.key`;
  // What is in memory ends with the process, so its key need not outlast it either.
  if (path === ":memory:") return randomBytes(32).toString("hex");
  if (!existsSync(file)) {
    // Written under another name and then renamed, so that a process that ends halfway leaves no
    // partial key under the final name. The next start would take that for the whole key, since an
    // existing file is never replaced.
    writeFileSync(`${file}.new`, randomBytes(32).toString("hex"), { mode: 0o600 });
    renameSync(`${file}.new`, file);
  }
  return readFileSync(file, "utf8");
}

function withDescription(routes: DescribedRoute[]): Route[] {
  const api = { title: "Velquin Automations", version: PACKAGE_VERSION, routes };
  return [
    {
      method: "GET",
      path: `${API_PREFIX}/openapi.json`,
      openTo: "anyone",
      handle: () => ({ json: describeApi(api) }),
    },
    {
      method: "GET",
      path: `${API_PREFIX}/docs`,
      openTo: "anyone",
      handle: () => ({
        headers: { "Content-Type": "text/html; charset=utf-8" },
        body: describeApiAsPage(api, introduction),
      }),
    },
    ...routes,
  ];
}

const unavailableRoutes = (problem: string): Route[] => [
  {
    method: "GET",
    path: `${API_PREFIX}/health`,
    openTo: "anyone",
    // Gives the problem as an answer, while the routes below throw it as a 503.
    handle: () => ({ json: { status: "error", detail: problem } }),
  },
  ...(["GET", "POST", "PUT", "PATCH", "DELETE"] as const).map((method) => ({
    method,
    path: `${API_PREFIX}/:path*`,
    handle: () => {
      throw new ApiError(503, problem);
    },
  })),
];
