import { StrictMode, startTransition } from "react";
import { preload, preloadModule } from "react-dom";
import { hydrateRoot } from "react-dom/client";
import { matchRoutes, type RouteObject } from "react-router";
import { HydratedRouter } from "react-router/dom";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { installDravWebBridge } from "#/api/drav/web-bridge.ts";
import { OptionService } from "#/api/option-service.ts";
import {
  AgentServerUIProviders,
  DEFAULT_ANALYTICS_CONFIG,
} from "#/components/providers/agent-server-ui-providers.tsx";
import { QUERY_KEYS } from "#/hooks/query-keys.ts";
import { waitForI18n } from "#/i18n/index.ts";
import { getQueryClient } from "#/query-client-config.ts";
import { getAgentTavrelBasePath, getBasePathRedirect } from "#/utils/browser/base-path.ts";

declare global {
  /** What the router reads when it starts. */
  var __reactRouterContext: { basename: string };
  var __reactRouterManifest: { routes: Record<string, BuiltRoute> };
}

type BuiltRoute = {
  id: string;
  parentId?: string;
  path?: string;
  index?: boolean;
  module: string;
  clientLoaderModule?: string;
  imports?: string[];
  css?: string[];
};

/** The page is built once, with its files and routes at "/", and may be served below any path. */
function mountRoutes(basePath: string): void {
  if (!basePath) return;
  const manifest = JSON.stringify(globalThis.__reactRouterManifest);
  globalThis.__reactRouterManifest = JSON.parse(manifest.replaceAll('"/', `"${basePath}/`));

  const baseName = `${basePath}/`;
  globalThis.__reactRouterContext.basename = baseName;
  const address = getBasePathRedirect(window.location, baseName);
  if (address) window.history.replaceState(window.history.state, "", address);
}

/** The router would ask for the page's files only when it runs, and for some only after others. */
function preloadPage(basePath: string): void {
  const { routes } = globalThis.__reactRouterManifest;
  const nest = (parent?: string): RouteObject[] =>
    Object.values(routes)
      .filter(({ parentId }) => parentId === parent)
      .map(({ id, path, index }) =>
        index ? { id, path, index } : { id, path, children: nest(id) },
      );
  for (const { route } of matchRoutes(nest(), window.location, basePath || "/") ?? []) {
    const { module, clientLoaderModule, imports = [], css = [] } = routes[route.id ?? ""] ?? {};
    for (const file of [module, clientLoaderModule, ...imports]) if (file) preloadModule(file);
    for (const file of css) preload(file, { as: "style" });
  }
}

/**
 * When the user leaves, Firefox breaks off what the page still loads. The router takes that for a page
 * of an older build: it would load this one anew, and so keep the user from the one that he wants.
 */
function letUserLeave(): void {
  let leftAt = Number.NaN;
  addEventListener("beforeunload", ({ timeStamp }) => {
    leftAt = timeStamp;
  });
  globalThis.navigation?.addEventListener("navigate", (event) => {
    const isReload = event.navigationType === "reload";
    if (isReload && event.timeStamp - leftAt < 1000) event.preventDefault();
  });
}

/** Known while the page is built, which leaves out the played servers where this is false. */
const isMockApiEnabled = import.meta.env.WEBUI_MOCK_API === "true";

letUserLeave();
mountRoutes(getAgentTavrelBasePath());
preloadPage(getAgentTavrelBasePath());
// Every start waits for this answer, so it is asked for while the rest still loads. The way to a
// managed agent has to be opened first, and a played server has to be there.
if (!isMockApiEnabled && !getActiveBackend().backend.dravSessionId) {
  void getQueryClient().prefetchQuery({
    queryKey: QUERY_KEYS.WEB_CLIENT_CONFIG,
    queryFn: () => OptionService.getConfig(),
    meta: { disableToast: true },
  });
}

async function start() {
  await Promise.all([waitForI18n(), installDravWebBridge()]);
  if (isMockApiEnabled) {
    const { worker } = await import("#/mocks/worker.ts");
    await worker.start({
      onUnhandledRequest: "bypass",
      quiet: true,
      serviceWorker: { url: `${getAgentTavrelBasePath()}/mockServiceWorker.js` },
    });
  }
  startTransition(() => {
    hydrateRoot(
      document,
      <StrictMode>
        <AgentServerUIProviders analytics={DEFAULT_ANALYTICS_CONFIG} withStyleRoot={false}>
          {/* Else the page before stays below the new address, and takes what is typed for the new one. */}
          <HydratedRouter useTransitions={false} />
        </AgentServerUIProviders>
      </StrictMode>,
    );
  });
}
// Were the module itself to wait, the build would leave hundreds of tiny pieces unjoined.
void start();
