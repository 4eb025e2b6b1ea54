/*
 * Puts the cloud together and listens. State, accounts, runtime, records and automations are
 * opened first, and the route lists are built on them. Two request handlers serve these lists: one
 * answers a few paths for pages of any origin, the other takes the remaining requests under an
 * origin check. Member routes are wrapped by the accounts before they are served, free routes are
 * not. The fallback routes stand last because they match any path.
 */
import { randomBytes } from "node:crypto";
import { createServer, type IncomingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { API_PREFIX } from "../../automation-backend/src/context.ts";
import { originCheck } from "../../server-kit/src/http/allowed-origins.ts";
import { forward, ProxyRequest } from "../../server-kit/src/http/forward.ts";
import type { Logger } from "../../server-kit/src/http/logger.ts";
import { readBody } from "../../server-kit/src/http/read-body.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";
import { serveApi } from "../../server-kit/src/http/serve-api.ts";
import { openSecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import { adminRoutes, memberRoutes, userRoutes } from "./account-routes.ts";
import { openAccounts } from "./accounts.ts";
import { appRoutes } from "./app-routes.ts";
import { openCloudAutomations } from "./automation-routes.ts";
import { catalogueRoutes } from "./catalogue-routes.ts";
import { firstState } from "./cloud-state.ts";
import { openControl } from "./control.ts";
import { openConversationRecords } from "./conversation-records.ts";
import { conversationRoutes } from "./conversation-routes.ts";
import { cookieSignInRoutes } from "./cookie-sign-in.ts";
import { openDeviceFlow } from "./device-flow.ts";
import { gitRoutes } from "./git-routes.ts";
import { mcpRoutes } from "./mcp-routes.ts";
import { profileRoutes } from "./profile-routes.ts";
import { openRuntime } from "./runtime.ts";
import { sandboxRoutes } from "./sandbox-routes.ts";
import { secretRoutes } from "./secret-routes.ts";
import { settingsRoutes } from "./settings-routes.ts";
import { sharedRoutes, sharedSearchRoute } from "./shared-routes.ts";
import { startRoutes } from "./start-routes.ts";

type Options = {
  port: number;
  /** Begins the addresses that users open in a browser. */
  publicUrl: string;
  /** API keys and their organisations; null for a key that belongs to none. */
  keys: Map<string, string | null>;
  runtime: { host: string; apiKey: string };
  /** Serves the web UI, for a page that belongs to the cloud. */
  webUrl: string | null;
  /** Whether tests may set states and faults. */
  isControlled: boolean;
  log: Logger;
};

/** Listens on the loopback address. Everything is kept in memory. */
export async function startCloud(options: Options) {
  const { log } = options;
  // Its signal goes to the start and sandbox routes, so that closing the cloud also ends what they
  // still wait for.
  const closing = new AbortController();
  // One object that the routes, the accounts and the control routes share, so a state set by a
  // test shows in later answers.
  const state = firstState();
  // Nothing outlives this process, and neither does the key.
  const secrets = openSecretBox(randomBytes(32).toString("hex"));
  const accounts = openAccounts(state, options.keys);
  const deviceFlow = openDeviceFlow(accounts, options.publicUrl);
  const runtime = openRuntime(options.runtime);
  const records = openConversationRecords(state, runtime);
  const control = openControl(state, deviceFlow);
  const mcp = mcpRoutes(secrets);
  const automations = openCloudAutomations({
    state,
    runtime,
    secrets,
    // A function, because address gets its value only once the server listens; reading it here at
    // once would throw.
    address: () => address,
    log,
  });

  /** Each decides by itself who may call it. */
  const freeRoutes = [
    ...userRoutes(state, accounts),
    deviceFlow.approvalRoute,
    ...cookieSignInRoutes(accounts),
    mcp.callbackRoute,
    ...sharedRoutes(accounts, records, runtime),
    ...automations.openRoutes(accounts.memoryOf),
    ...(options.isControlled ? control.routes : []),
  ];
  // Many of these ask for the current organisation, which throws outside answerWithin, so they
  // must be served through accounts.forMembers.
  const memberOnlyRoutes = [
    ...memberRoutes(state),
    ...adminRoutes(state),
    ...settingsRoutes(state, secrets),
    ...catalogueRoutes(state, runtime),
    ...gitRoutes(state),
    ...profileRoutes(state, secrets),
    ...secretRoutes,
    ...appRoutes,
    ...mcp.routes,
    ...startRoutes(state, runtime, secrets, control.startPlan, closing.signal),
    ...conversationRoutes(records, runtime, secrets),
    sharedSearchRoute(records),
    ...sandboxRoutes(state, runtime, closing.signal),
    ...automations.memberRoutes,
    ...automations.worklogRoutes,
  ];
  const serve = (routes: Route[], isAllowedOrigin: (headers: IncomingHttpHeaders) => boolean) =>
    serveApi({
      routes,
      isAllowedOrigin,
      // The routes ask for the cloud's own keys and sessions.
      isKey: () => true,
      holdsWorkspaceSession: () => false,
      log,
      intercept: options.isControlled ? control.intercept : undefined,
    });
  // Pages of any origin sign in here, and send bundles, which are too large for their own server.
  const pathsForPages = [
    ...deviceFlow.openRoutes.map(({ path }) => path),
    `${API_PREFIX}/v1/uploads`,
  ];
  // The list holds the member routes of the automations, but of their paths pathsForPages lets
  // only the uploads through to this handler. They stay wrapped, so any origin does not mean any
  // caller.
  const answerPages = serve(
    [...deviceFlow.openRoutes, ...automations.memberRoutes.map(accounts.forMembers)],
    () => true,
  );
  const answer = serve(
    [
      ...freeRoutes,
      ...memberOnlyRoutes.map(accounts.forMembers),
      ...fallbackRoutes(() => address, options.webUrl),
    ],
    originCheck([]),
  );
  const server = createServer((request, response) => {
    // The query is cut off first, so /v1/uploads?name=a counts as /v1/uploads. The comparison is
    // exact: a route with a parameter in its path would not be found this way.
    const isForPages = pathsForPages.includes(request.url?.replace(/\?.*/s, "") ?? "");
    void (isForPages ? answerPages : answer)(request, response);
  });
  await new Promise<void>((resolve, reject) => {
    // The error listener is in place before listening begins, so a port in use rejects the start
    // and does not end the process with an unhandled event.
    server.once("error", reject).listen(options.port, "127.0.0.1", resolve);
  });
  // Asked of the server and not taken from the options, as port 0 becomes a real number only now.
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  return {
    address,
    async close(): Promise<void> {
      // Waits are ended and connections cut before server.close, whose callback comes only when no
      // connection is left. An error from it is passed to resolve, so closing does not fail on a
      // server that has already stopped.
      closing.abort();
      server.closeAllConnections();
      await automations.close();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}

/**
 * The own address comes as a function, since these routes are built before the server listens.
 */
function fallbackRoutes(ownAddress: () => string, webUrl: string | null): Route[] {
  const notFound = () => {
    throw new ApiError(404, "Not Found");
  };
  return [
    {
      // A page that the cloud serves takes the cloud for its agent server, too.
      method: "POST",
      path: "/api/cloud-proxy",
      async handle(request) {
        const wanted = await readBody(request, ProxyRequest);
        const host = ownAddress();
        const headers = { cookie: request.headers.cookie, host: new URL(host).host };
        // host stands after the spread, so the cloud's own address wins over the one in the body.
        // The page's cookie goes along, so its session holds for the inner request.
        return forward({ ...wanted, host }, { headers, signal: request.signal });
      },
    },
    {
      method: "GET",
      path: "/:path*",
      handle({ path, query, signal }) {
        // Paths under /api/ that no route took get a 404 and not a page of the web UI. The
        // optional group also catches //name, which could be read as a host when resolved against
        // webUrl.
        if (!webUrl || /^\/(api)?\//.test(path)) return notFound();
        const wanted = ProxyRequest.parse({ host: webUrl, path: `${path}?${query}` });
        return forward(wanted, { headers: {}, signal });
      },
    },
    ...(["POST", "PUT", "PATCH", "DELETE"] as const).map((method) => ({
      method,
      path: "/:path*",
      handle: notFound,
    })),
  ];
}
